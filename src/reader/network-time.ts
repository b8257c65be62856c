// Finds out whether this device's clock is wrong. It only counts as wrong if the time of a fresh price and the miners
// both say so.
import { deadline, heardNetworkTime, networkNow, now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerAnswer } from './answer.ts'

const ASK_MS = 8_000
/** How far off a clock may be. The network accepts signatures for ten minutes. */
const SUSPICIOUS_SECONDS = 300
const SLACK_SECONDS = 60
/** If the price is older than this, it can't confirm what the miners say. */
const PRICE_AGE_SECONDS = 900

/**
 * Corrects the time that the app goes by if this device's clock is wrong. `priceTime` is the time of a price that was
 * read just now, in Unix seconds.
 */
export async function compareClock(priceTime: number): Promise<void> {
  const isRight = (time: number) => Math.abs(time / 1000 - priceTime) < SUSPICIOUS_SECONDS
  if (!(priceTime > 0) || isRight(networkNow())) return
  // The device's own clock has been set right in the meantime.
  if (isRight(now())) return heardNetworkTime(now())
  try {
    const signal = deadline(ASK_MS)
    const answer = await request(`${hosts.policyArc}/v1/policy`, { cache: 'no-store', signal })
    const time = Date.parse(String(pick(await answer.json(), 'timestamp')))
    const later = time / 1000 - priceTime
    // If the miners' time is before the price's, their answer comes from some cache.
    if (later > -SLACK_SECONDS && later < PRICE_AGE_SECONDS) heardNetworkTime(time)
  } catch {
    // Without the miners' word nothing changes: the price may simply be an old one.
  }
}

/**
 * Checks this device's clock. Call this before paying for something that is signed only afterwards: the network may
 * refuse a signature with a wrong time, and by then the money is spent.
 */
export async function checkClock(): Promise<void> {
  const price = await readerAnswer('/api/price').catch(() => null)
  if (price?.ok) await compareClock(Number(price.body.at))
}
