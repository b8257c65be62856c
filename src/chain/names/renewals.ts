// Notes each payment for a year of a name until its outcome is known, so that nobody pays twice because the app was
// closed.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { ordersOf, type Paid, signedAt } from '#common/paying/orders.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { maybe, record, text } from '#common/shape.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { wentOut } from '../tx/raw-transaction.ts'

interface Year {
  /** The txid of the name's card. Set only for the first year, whose payment registers the name. */
  card?: string | undefined
}

const years = ordersOf<Year>('names', 'your payment', record({ card: maybe(text) }))

/**
 * Pays for a year with `pay`, and keeps a note of the payment until its outcome is known, in case the app is closed.
 */
export async function payYear(name: string, year: Year, pay: (onSigned: OnSigned) => Promise<{ txid: string }>) {
  const paid = await years.buy({ id: name, at: now(), said: year }, pay)
  years.drop(paid)
  return paid.txid
}

/**
 * Returns a recent payment for the name that went out although the app never heard so; null if there is none. `which`
 * is the year that was paid for. Throws while it is unclear whether a payment went out.
 */
export async function paidBefore(name: string, which: 'first' | 'later'): Promise<Paid<Year> | null> {
  const isSame = ({ said }: Paid<Year>) => (which === 'first') === (said.card !== undefined)
  // Leave a recent payment for the other kind of year alone: it may still be on its way.
  const known = years.paid(name).filter((year) => isSame(year) || isPastWish(year.at))
  const left = known.find((year) => !isPastWish(year.at))
  const isOut = left ? await wentOut(left.txid, signedAt(left)) : false
  if (isOut === null)
    throw new Failure('busy', `Your payment for ${name} may still be on its way. Try again in a few minutes.`)
  known.forEach(years.drop)
  return isOut && left ? left : null
}
