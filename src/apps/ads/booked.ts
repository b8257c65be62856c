// The ads that an identity has booked, as the network lists them.
import { count, flag, listOf, maybe, or, type Read, record, TXID, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

const Ad = record({
  txid: TXID,
  image: maybe(text),
  alt: maybe(text),
  url: maybe(text),
  slot: or(text, ''),
  minutes: or(count, 0),
  price: or(count, 0),
  board: maybe(text),
  /** Whether enough was paid for the ad to run. Also true for people who never pay. */
  paid: or(flag, false),
  status: or(text, ''),
})
export type Ad = Read<typeof Ad>

export const readOwnAds = async (address: string): Promise<Ad[]> =>
  (await askReader(`/api/ads?mine=${encodeURIComponent(address)}`, record({ ads: listOf(Ad) }))).ads

const Stats = record({ impressions: count, clicks: count })

/** How often an ad was seen and pressed. */
export const readStats = (txid: string): Promise<Read<typeof Stats>> => askReader(`/api/ads/${txid}/stats`, Stats)
