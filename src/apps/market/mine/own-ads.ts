// The user's classified ads, of which only title and price can be changed here.
import { flag, listOf, maybe, number, or, orNull, type Read, record, TXID, text, words } from '#common/shape.ts'
import { writeRecord } from '#people/market/records.ts'
import { askReader } from '#reader/answer.ts'

const Ad = record({
  txid: TXID,
  title: or(text, ''),
  body: or(text, ''),
  category: or(text, ''),
  city: maybe(words),
  location: or(text, ''),
  /** In satoshis or whole dollars. */
  price: or(number, 0),
  currency: or(text, 'USD'),
  imgs: listOf(text),
  poster: orNull(record({ anon: or(flag, false), alias: maybe(words) })),
})
export type Ad = Read<typeof Ad>

export const readAdsOf = async (author: string): Promise<Ad[]> =>
  (await askReader(`/api/classifieds?author=${author}&limit=100`, record({ listings: listOf(Ad) }))).listings

/** The record that changes an ad. If the ad was placed without a name, it stays without one. */
export function changedAd(ad: Ad, title: string, price: number): { p: string } & Readonly<Record<string, unknown>> {
  const { txid, body, category, city, location, currency, imgs, poster } = ad
  return {
    p: 'morvik-classified',
    title,
    body,
    category,
    location,
    price,
    currency,
    imgs,
    parent: txid,
    ...(city && { city }),
    ...(poster?.anon && { anon: 1, alias: poster.alias ?? 'anon' }),
  }
}

export const removeAd = ({ txid, title }: Ad): Promise<string> =>
  writeRecord({ p: 'morvik-classified', title, parent: txid, remove: 1 })
