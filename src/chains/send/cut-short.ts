// Payments that were cut short: the phone ended the app while it was handing them over, or before anybody could say how
// they ended. Whoever asks for the same again hears that it went out, if its network says so; otherwise they are told
// to look first.
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { Failure, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { hearing, onceRead } from '#common/paying/hearing.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { randomBytes } from '#common/random.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { SEEN_MS } from '../swap/order.ts'

interface Wish {
  /** The network's name, or "MNEE". */
  network: string
  to: string
  amount: string
  /** The order that is paid for, if any. A payment that was cut short says nothing about one for another order. */
  order?: string | undefined
}

interface Begun extends Wish {
  at: number
  /** The run of the app that pays it. What another run or tab began counts as cut short. */
  run?: string
  /** What its network knows it by, noted before it is handed over. */
  trace?: string
}

const RUN = toHex(randomBytes(8))

const isBegun = (value: unknown): value is Begun =>
  ['network', 'to', 'amount'].every((name) => typeof pick(value, name) === 'string') &&
  typeof pick(value, 'at') === 'number'

const begun = storedList('quenrix.chains.begun.v1', isBegun, writeNote)

const sameAs =
  (wish: Wish) =>
  ({ network, to, amount, order }: Wish): boolean =>
    network === wish.network && to === wish.to && amount === wish.amount && order === wish.order

/** Notes a payment that is still on its way when its payer hears of it. This note is all that another run of the app knows of it. */
export function noteOnItsWay(wish: Wish): void {
  const trace = begun.all().find(sameAs(wish))?.trace
  begun.add({ ...wish, at: now(), run: RUN, ...(trace !== undefined && { trace }) })
}

export const noteArrived = (wish: Wish): void => begun.drop(sameAs(wish))

/**
 * Finds the same payment if another run of the app began it and this one can finish it by its trace. `payUnlessCutShort` then no longer
 * refuses it. `read` returns null for a trace that is no help.
 */
export function takeOver<Trace>(
  wish: Wish,
  read: (trace: string) => Trace | null,
): { at: number; trace: Trace } | null {
  const isCut = (one: Begun) => sameAs(wish)(one) && one.run !== RUN && !isPastWish(one.at)
  for (const { at, trace: text } of begun.all().filter(isCut)) {
    const trace = text === undefined ? null : read(text)
    if (trace === null) continue
    begun.revise((one) => (isCut(one) ? { ...one, run: RUN } : one))
    return { at, trace }
  }
  return null
}

/**
 * Pays, unless the same payment was cut short before. If `find` knows that the earlier one was made, that one is
 * returned; otherwise, the payment is refused once, and `look` says where its payer can see how the earlier one ended.
 * If the payer has locked the wallet since they pressed (`isHeard`), they don't hear how this payment ends, so it
 * counts as cut short for the next run of the app. So does one that went out while the app was in the background, if
 * the phone ended the app there.
 */
export async function payUnlessCutShort<Result>(
  wish: Wish,
  look: string,
  pay: (noteTrace: (trace: string) => Promise<void>) => Promise<Result>,
  isHeard = hearing(),
  find: (trace: string, at: number) => Promise<Result | null> = async () => null,
): Promise<Result> {
  const isSame = sameAs(wish)
  begun.drop(({ at }) => isPastWish(at))
  const cut = begun.all().find((one) => isSame(one) && one.run !== RUN)
  if (cut) {
    const made = cut.trace === undefined ? null : await find(cut.trace, cut.at)
    if (made) {
      if (isHeard()) begun.drop(isSame)
      return made
    }
    // Until a partner has seen what was paid into its order, looking there does not tell whether to pay again.
    if (isHeard() && (!wish.order || timeSince(cut.at) > SEEN_MS)) begun.drop(isSame)
    const again = wish.order
      ? 'if it is missing there, try again in a few minutes'
      : 'send it again if it is missing there'
    throw new Failure(
      'outcome-unknown',
      `This payment was being sent when the app closed, and may have gone out: look at ${look}. Nothing was sent now; ${again}.`,
    )
  }
  const at = now()
  begun.add({ ...wish, at, run: RUN })
  await notesOnDisk()
  const noteTrace = (trace: string) => {
    begun.revise((one) => (isSame(one) && one.at === at ? { ...one, trace } : one))
    return notesOnDisk()
  }
  const result = await pay(noteTrace).catch((error: unknown) => {
    if (isUnpaid(error)) begun.drop(isSame)
    throw error
  })
  // The next payment like it may have begun by then.
  if (isHeard()) onceRead(() => begun.drop((one) => isSame(one) && one.at <= at))
  return result
}
