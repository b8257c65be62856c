// Years of names that were paid for and nobody heard the end of: none is paid for twice because the app was closed in between.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { SAME_WISH_MS } from '#common/same-wish.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { wentOut } from '../tx/raw-transaction.ts'

interface PaidYear {
  name: string
  txid: string
  at: number
  /** The txid of the name's card: it was the first year, which registers the name. */
  card?: string
}

const isPaidYear = (value: unknown): value is PaidYear =>
  ['name', 'txid'].every((field) => typeof pick(value, field) === 'string') && typeof pick(value, 'at') === 'number'

const years = storedList('quenrix.names.renewals.v1', isPaidYear)

export const forgetYear = (name: string): void => years.drop((year) => year.name === name)

/** To be called before the miners hear of it. Fails when the device has no room for it. */
export function keepYear(name: string, txid: string, card?: string): void {
  forgetYear(name)
  years.mustAdd({ name, txid, at: now(), ...(card && { card }) }, 'your payment')
}

/** The payment of a first or a later year that went out before the app was closed; null when there is none. */
export async function paidBefore(name: string, which: 'first' | 'later'): Promise<PaidYear | null> {
  const isSame = (year: PaidYear) => year.name === name && (which === 'first') === (year.card !== undefined)
  const left = years.all().find((year) => isSame(year) && now() - year.at < SAME_WISH_MS)
  const isOut = left ? await wentOut(left.txid, left.at) : false
  if (isOut === null)
    throw new Failure('busy', `Your payment for ${name} may still be on its way. Try again in a few minutes.`)
  forgetYear(name)
  return isOut && left ? left : null
}
