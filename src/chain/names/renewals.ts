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
 * Looks for a recent payment for the name's first year, or for a later year, whose outcome was never noted. Returns the
 * payment if it went out, else null. Throws while that is unclear.
 */
export async function paidBefore(name: string, which: 'first' | 'later'): Promise<Paid<Year> | null> {
  const known = years.paid(name)
  const isSame = ({ said }: Paid<Year>) => (which === 'first') === (said.card !== undefined)
  const left = known.find((year) => isSame(year) && !isPastWish(year.at))
  const isOut = left ? await wentOut(left.txid, signedAt(left)) : false
  if (isOut === null)
    throw new Failure('busy', `Your payment for ${name} may still be on its way. Try again in a few minutes.`)
  known.forEach(years.drop)
  return isOut && left ? left : null
}
