// Renewals that nobody heard the end of: a name is not paid for twice because the app was closed in between.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/stored-list.ts'
import { rawTransaction } from '../tx/raw-transaction.ts'

interface Renewal {
  name: string
  txid: string
  at: number
}

/** So long does who asks again mean the same year. */
const SAME_RENEWAL_MS = 86_400_000

const isRenewal = (value: unknown): value is Renewal =>
  ['name', 'txid'].every((field) => typeof pick(value, field) === 'string') && typeof pick(value, 'at') === 'number'

const renewals = storedList('quenrix.names.renewals.v1', isRenewal)

export const forgetRenewal = (name: string): void => renewals.drop((renewal) => renewal.name === name)

/** To be called before the miners hear of it. */
export function keepRenewal(name: string, txid: string): void {
  forgetRenewal(name)
  renewals.add({ name, txid, at: now() })
}

/** The payment of a renewal that went out before the app was closed; null when there is none. */
export async function renewedBefore(name: string): Promise<string | null> {
  const left = renewals.all().find((renewal) => renewal.name === name && now() - renewal.at < SAME_RENEWAL_MS)
  const wentOut = left !== undefined && (await rawTransaction(left.txid)) !== null
  forgetRenewal(name)
  return wentOut ? left.txid : null
}
