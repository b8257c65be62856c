// Finds out whether this device's clock is wrong. Two must say so: a price, which is minutes old at most, and the miners.
import { deadline, heardNetworkTime, networkNow, now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerAnswer } from './answer.ts'

const ASK_MS = 8_000
/** The network takes what was signed within ten minutes. */
const SUSPICIOUS_SECONDS = 300
const SLACK_SECONDS = 60
/** An older price bears nobody out. */
const PRICE_AGE_SECONDS = 900

/** `heard`: the time of a price that was read just now, in Unix seconds. */
export async function compareClock(heard: number): Promise<void> {
  const isRight = (time: number) => Math.abs(time / 1000 - heard) < SUSPICIOUS_SECONDS
  if (!(heard > 0) || isRight(networkNow())) return
  // The device was set right since then.
  if (isRight(now())) return heardNetworkTime(now())
  try {
    const signal = deadline(ASK_MS)
    const answer = await request(`${hosts.policyArc}/v1/policy`, { cache: 'no-store', signal })
    const time = Date.parse(String(pick(await answer.json(), 'timestamp')))
    const later = time / 1000 - heard
    // An answer from before the price was kept somewhere on its way.
    if (later > -SLACK_SECONDS && later < PRICE_AGE_SECONDS) heardNetworkTime(time)
  } catch {
    // Nobody else says so: the price may be an old one.
  }
}

/** For what is paid first and signed for afterwards: a refusal would come too late. */
export async function checkClock(): Promise<void> {
  const price = await readerAnswer('/api/price').catch(() => null)
  if (price?.ok) await compareClock(Number(price.body.at))
}
