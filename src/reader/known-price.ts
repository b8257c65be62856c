// The price of BSV as it was last read, for code that cannot wait for an answer.
import { networkNow } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { readStoredJson } from '#common/storage/storage.ts'

export const PRICE_KEY = 'quenrix.price'

/** A price older than this says nothing about what something costs now. */
export const PRICE_DROPPED_AFTER_S = 86_400

/** Dollars for 1 BSV; null if no price from the last 24 hours is known. */
export function knownPrice(): number | null {
  const kept = readStoredJson(PRICE_KEY)
  const usd = Number(pick(kept, 'usd'))
  const isOfToday = networkNow() / 1000 - Number(pick(kept, 'at')) < PRICE_DROPPED_AFTER_S
  return usd > 0 && Number.isFinite(usd) && isOfToday ? usd : null
}
