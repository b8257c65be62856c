// Payments between founders. Each is written down on this device before it goes out, and stays until the reader has it.
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { now } from '#common/clock.ts'
import { isCalledOff } from '#common/errors.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import { type StoredList, storedList } from '#common/storage/stored-list.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { payKept } from '#people/paying/pay-kept.ts'

export interface Payment {
  readonly to: string
  readonly sats: number
  /** Unix milliseconds. */
  readonly at: number
  /** None while nobody knows whether it went out. */
  readonly txid?: string
  /** What the reader is told of it. */
  readonly body: Readonly<Record<string, unknown>>
}

function isPayment(value: unknown): value is Payment {
  const { to, sats, at, body } = Object(value)
  return typeof to === 'string' && Number.isSafeInteger(sats) && typeof at === 'number' && typeof body === 'object'
}

/** Between #1 and #2, until the reader has written them down. */
export const unwritten = storedList('quenrix.founders.unwritten', isPayment)

/** To #2 for what is owed, until the reader counts them. */
export const sentToTwo = storedList('quenrix.founders.sent', isPayment)

/** The last try to pay that address, when its answer was lost. */
export const doubtIn = (payments: readonly Payment[], to: string): Payment | undefined =>
  payments.find((payment) => payment.to === to && !payment.txid)

/**
 * Pays, and answers the payment with its txid. While the answer to a try is unknown the same satoshis are sent again,
 * whatever is due by now: the wallet then pays them once. While one is under way, there is no other to the same founder.
 */
export const payOnce = onePurchase(pay, ([list, { to }]) => [list === unwritten, to])

async function pay(
  list: StoredList<Payment>,
  { to, sats, body }: Pick<Payment, 'to' | 'sats' | 'body'>,
): Promise<Payment & { txid: string }> {
  const payment = doubtIn(list.all(), to) ?? { to, sats, body, at: now() }
  const seat = body.to ?? 2
  await agreeToPayees({
    name: `founder ${seat}`,
    keys: [to],
    satoshis: payment.sats,
    title: `Does #${seat} have another address?`,
    message: 'The network names another one than when you paid them before. Ask them first.',
  })
  const isThis = ({ at, txid }: Payment) => at === payment.at && !txid
  if (!list.all().some(isThis) && !list.add(payment)) {
    list.drop(isThis)
    throw noRoomFor('what was paid')
  }
  const paid = (txid: string) => {
    list.replace(isThis, { ...payment, txid })
    return { ...payment, txid }
  }
  try {
    return paid((await payKept({ to, satoshis: payment.sats })).txid)
  } catch (error) {
    if (isCalledOff(error)) list.drop(isThis)
    throw error
  }
}
