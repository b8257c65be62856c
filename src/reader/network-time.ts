// Finds out whether this device's clock is wrong, from the time of a fresh price and from the miners' time.
import { deadline, heardNetworkTime, networkNow, now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerAnswer } from './answer.ts'

const ASK_MS = 8_000
/** A clock that is off by less than this is left alone: the network accepts a signature for ten minutes. */
const SUSPICIOUS_SECONDS = 300
const SLACK_SECONDS = 60
/** A price older than this can't confirm the miners' time. */
const PRICE_AGE_SECONDS = 900

/**
 * Corrects the app's time if this device's clock is wrong. `priceTime` is the time of a price that was read just now,
 * in Unix seconds.
 */
export async function compareClock(priceTime: number): Promise<void> {
  const isRight = (time: number) => Math.abs(time / 1000 - priceTime) < SUSPICIOUS_SECONDS
  if (!(priceTime > 0) || isRight(networkNow())) return
  // The device's own clock is right, so an earlier correction no longer applies.
  if (isRight(now())) return heardNetworkTime(now())
  try {
    const signal = deadline(ASK_MS)
    const answer = await request(`${hosts.policyArc}/v1/policy`, { cache: 'no-store', signal })
    const time = Date.parse(String(pick(await answer.json(), 'timestamp')))
    const later = time / 1000 - priceTime
    // The miners' time must not be earlier than the price's: such an answer comes from a cache.
    if (later > -SLACK_SECONDS && later < PRICE_AGE_SECONDS) heardNetworkTime(time)
  } catch {
    // Without the miners' time, correct nothing: the price may simply be old.
  }
}

/**
 * Corrects the app's time if this device's clock is wrong. Call this before a payment that is followed by a signed
 * request: the network may refuse a signature with a wrong time, and by then the money is spent.
 */
export async function checkClock(): Promise<void> {
  const price = await readerAnswer('/api/price').catch(() => null)
  if (price?.ok) await compareClock(Number(price.body.at))
}
