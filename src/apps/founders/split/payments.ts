// Payments between the founders. Each is stored on this device before it goes out, so that nobody pays the same amount
// twice.
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { rawTransaction, wentOut } from '#chain/tx/raw-transaction.ts'
import { now, timeSince } from '#common/clock.ts'
import { isCalledOff } from '#common/errors.ts'
import { SAME_WISH_MS } from '#common/paying/same-wish.ts'
import { writeNote } from '#common/storage/storage.ts'
import { type StoredList, storedList } from '#common/storage/stored-list.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { payOnce } from '#people/paying/pay-once.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'

export interface Payment {
  readonly to: string
  readonly sats: number
  /** Unix milliseconds. */
  readonly at: number
  /** Missing until it is known that the payment went out. */
  readonly txid?: string
  /** When the reader wrote the payment into the books, in Unix milliseconds. */
  readonly written?: number
  /** The txid of the last try, which may not have gone out. */
  readonly signed?: string
  /** What to tell the reader about the payment. */
  readonly body: Readonly<Record<string, unknown>>
}

function isPayment(value: unknown): value is Payment {
  const { to, sats, at, body } = Object(value)
  return typeof to === 'string' && Number.isSafeInteger(sats) && typeof at === 'number' && typeof body === 'object'
}

/** Payments between #1 and #2 that are not yet in the books on the screen. */
export const unwritten = storedList('quenrix.founders.unwritten', isPayment, writeNote)

/**
 * How long a payment may be missing from the books after the reader wrote it down. After that, somebody must have
 * removed it.
 */
const READ_MS = 120_000
/**
 * How long a payment that is not written down yet keeps the user from making another one. After that, they can write it
 * down themselves.
 */
const REFUSED_MS = 7 * 86_400_000

/**
 * Forgets payments that are in the books on the screen, and those that are missing there for too long. Any other
 * payment is kept, because its amount still looks due.
 */
export function forgetShown(moves: readonly { txid?: string }[]): void {
  const shown = new Set(moves.map(({ txid }) => txid))
  const isOver = ({ txid, written, at }: Payment) =>
    txid !== undefined && (shown.has(txid) || timeSince(written ?? at) > (written === undefined ? REFUSED_MS : READ_MS))
  if (unwritten.all().some(isOver)) unwritten.drop(isOver)
}

/**
 * Payments to #2 of what #2 is still owed. Each is removed once the reader counts it, or if it is not on chain a day
 * later.
 */
export const sentToTwo = storedList('quenrix.founders.sent', isPayment, writeNote)

/**
 * Forgets payments that are not on chain a day after they were made. They were refused, so their amount can be paid
 * again.
 */
export async function forgetTurnedDown(): Promise<void> {
  for (const { txid, at } of sentToTwo.all())
    if (txid && timeSince(at) > SAME_WISH_MS && (await wentOut(txid, at)) === false)
      sentToTwo.drop((payment) => payment.txid === txid)
}

/** Returns the payment to this address that may or may not have gone out, if there is one. */
export const doubtIn = (payments: readonly Payment[], to: string): Payment | undefined =>
  payments.find((payment) => payment.to === to && !payment.txid)

/**
 * Pays a founder, and returns the payment with its txid. If an earlier payment to this founder may have gone out,
 * repeats it with its old amount, and the wallet pays only once. While a payment to this founder is under way, another
 * call pays nothing more and returns the same payment.
 */
export const payFounder = onePurchase(pay, ([list, { to }]) => [list === unwritten, to])

async function pay(
  list: StoredList<Payment>,
  { to, sats, body }: Pick<Payment, 'to' | 'sats' | 'body'>,
): Promise<Payment & { txid: string }> {
  const signer = await currentSigner()
  const payment: Payment = doubtIn(list.all(), to) ?? { to, sats, body, at: now() }
  const isThis = ({ at, txid }: Payment) => at === payment.at && !txid
  const paid = (txid: string) => {
    const made = { ...payment, txid, at: now() }
    list.replace(isThis, made)
    return made
  }
  const { signed } = payment
  // The wallet no longer recognises a payment that is this old, so ask the chain whether it went out.
  if (signed && timeSince(payment.at) > SAME_WISH_MS && (await rawTransaction(signed))) return paid(signed)
  const seat = body.to ?? 2
  await agreeToPayees({
    name: `founder ${seat}`,
    keys: [to],
    satoshis: payment.sats,
    title: `Does #${seat} have a new address?`,
    message: 'The network names a different one than when you last paid them. Ask them first.',
  })
  await checkStillInFront(signer?.address)
  if (!list.all().some(isThis)) list.mustAdd(payment, 'what was paid')
  const onSigned = ({ txid }: { txid: string }) => list.replace(isThis, { ...payment, signed: txid })
  try {
    return paid((await payOnce({ to, satoshis: payment.sats, onSigned })).txid)
  } catch (error) {
    if (isCalledOff(error)) list.drop(isThis)
    throw error
  }
}
