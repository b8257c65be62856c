// Payments that were cut short: the phone ended the app while it was handing them over, or before anybody could say how
// they ended. If the user asks for the same payment again, and its network says that it went out, the user is told so.
// Otherwise, they are told to look for it before they pay again.
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { hearing, onceRead } from '#common/paying/hearing.ts'
import { isPastWish, mayBeYounger } from '#common/paying/same-wish.ts'
import { randomBytes } from '#common/random.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { SEEN_MS } from '../swap/order.ts'

interface Wish {
  /** The network's name, or "MNEE". */
  network: string
  /** The coin's code, if the network has several coins. */
  coin?: string | undefined
  to: string
  amount: string
  /** The order that is paid for, if any. Payments for two orders never count as the same payment. */
  order?: string | undefined
}

interface Begun extends Wish {
  at: number
  /** The run of the app that makes the payment. A payment that another run, tab or phone began counts as cut short. */
  run?: string
  /** The text by which the payment can be found on its network. Noted before the payment is handed over. */
  trace?: string
}

const RUN = toHex(randomBytes(8))

const isBegun = (value: unknown): value is Begun =>
  ['network', 'to', 'amount'].every((name) => typeof pick(value, name) === 'string') &&
  typeof pick(value, 'at') === 'number'

const begun = storedList('quenrix.chains.begun.v1', isBegun, writeNote)

const sameAs =
  (wish: Wish) =>
  ({ network, coin, to, amount, order }: Wish): boolean =>
    network === wish.network && coin === wish.coin && to === wish.to && amount === wish.amount && order === wish.order

/**
 * Notes a payment whose payer was told that it is still on its way. By this note, another run of the app knows the
 * payment.
 */
export function noteOnItsWay(wish: Wish): void {
  const trace = begun.all().find(sameAs(wish))?.trace
  begun.add({ ...wish, at: now(), run: RUN, ...(trace !== undefined && { trace }) })
}

export const noteArrived = (wish: Wish): void => begun.drop(sameAs(wish))

/**
 * Finds the same payment if another run of the app began it and left a trace that `read` understands. This run then
 * takes the payment over, so `payUnlessCutShort` no longer refuses it.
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
 * Pays, unless the same payment was cut short before. If `find` finds the earlier payment on the network, returns that
 * one. Otherwise refuses once, and tells the payer where to look for it (`look`). A payment for an order is refused
 * every time until the swap partner has had time to see the earlier one, and then once more.
 *
 * If the wallet was locked when a payment ended, or the app is closed before the payer could read how it ended, the
 * next run of the app treats the payment as cut short.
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
    // If the payment is for an order, keep refusing until the swap partner has had time to see it. Until then, the
    // order may look unpaid, and the user would pay again.
    if (isHeard() && (!wish.order || !mayBeYounger(cut.at, SEEN_MS))) begun.drop(isSame)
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
  // Keep later notes: the next payment like this one may have begun by then.
  if (isHeard()) onceRead(() => begun.drop((one) => isSame(one) && one.at <= at))
  return result
}
