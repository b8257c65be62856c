// Classified ads: how they are read, priced, filed under a city, and written.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { bookOf, count, flag, listOf, maybe, number, or, orNull, type Read, record, TXID, text } from '#common/shape.ts'
import { formatBsv, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type AmountUnit, amountIn, amountOf, BSV, SATS, USD, wholeDollars } from '#common/texts/typed-amount.ts'
import { PersonName } from '#people/person-name.ts'
import { communityClient } from '#people/reader/community.ts'
import { COUNTRY_NAMES, WORLD_CITIES } from './cities.ts'

/**
 * The keys are stored in the ads, so renaming one would orphan the ads filed under it. Each value
 * is a label and a hint, and the order here is the order in the form and in the filter.
 */
export const CATEGORIES = {
  'for-sale': ['for sale', 'furniture, electronics, bikes, whatever'],
  free: ['free', "take it, it's yours"],
  wanted: ['wanted', 'looking for'],
  housing: ['housing', 'rooms, apartments, sublets'],
  jobs: ['jobs', 'work, full time and part'],
  gigs: ['gigs', 'one-off work, paid in sats'],
  services: ['services', 'people who do things'],
  community: ['community', 'events, groups, lost & found'],
} as const
export type Category = keyof typeof CATEGORIES
export const CATEGORY_IDS = Object.keys(CATEGORIES) as Category[]
/**
 * Ads come from outside and can carry a category that isn't in the table; its id is then shown as
 * it is.
 */
export const categoryLabel = (id: string): string => CATEGORIES[id as Category]?.[0] ?? id

/**
 * Maps a city's id to its label, such as "tokyo-jp" to "Tokyo, Japan". A country without a name in
 * the table is shown by its code.
 */
const labels = new Map(
  WORLD_CITIES.map(([id, name, country]) => [id, `${name}, ${COUNTRY_NAMES[country] ?? country}`] as const),
)
/**
 * The reverse of `labels`, in lower case to match what `cityByLabel` looks up. Labels have to be
 * unique, since the last of two equal ones would win.
 */
const byLabel = new Map([...labels].map(([id, label]) => [label.toLowerCase(), id] as const))
export const CITY_LABELS = [...labels.values()]
/**
 * Gives an empty text for no city or an unknown one, which suits the city field of a draft.
 */
export const cityLabel = (id: string | null | undefined): string => labels.get(id ?? '') ?? ''
/** Finds a city's id by its whole label, such as "Tokyo, Japan"; null for any other text. */
export const cityByLabel = (typed: string): string | null => byLabel.get(typed.trim().toLowerCase()) ?? null
/**
 * The name without its country, for places where the full label would be too long; an unknown id
 * stands for itself.
 */
const cityName = (id: string): string => WORLD_CITIES.find((city) => city[0] === id)?.[1] ?? id

const Poster = record({
  anon: or(flag, false),
  alias: maybe(PersonName),
  handle: maybe(text),
  name: maybe(PersonName),
  number: maybe(count),
  addr: maybe(text),
})

/**
 * `txid` has no default, because opening, changing and taking down an ad all go by it. `ts` and
 * `expires` are in seconds, as the sums with 86,400 assume. `price` is in whole dollars or in
 * satoshis, depending on `currency`, and 0 means that none is given.
 */
export const Listing = record({
  txid: TXID,
  title: or(text, ''),
  body: or(text, ''),
  category: or(text, ''),
  city: maybe(text),
  location: maybe(text),
  price: or(number, 0),
  currency: or(text, 'USD'),
  ts: or(number, 0),
  expires: or(number, 0),
  imgs: listOf(text),
  author_addr: maybe(text),
  poster: orNull(Poster),
})
export type Listing = Read<typeof Listing>

const board = communityClient({ tag: 'quenrix-wallet' })

interface Filter {
  category: Category | null
  city: string | null
  search: string
}

export async function readListings({ category, city, search }: Filter): Promise<Listing[]> {
  // Spreading null or an empty text adds nothing, so unused filters leave no blank parameter. With
  // only Tokyo chosen, the query is "limit=100&city=tokyo-jp".
  const asked = { limit: '100', ...(category && { category }), ...(city && { city }), ...(search && { q: search }) }
  const path = `/classifieds?${new URLSearchParams(asked)}`
  return (await board.readerGet(path, record({ listings: listOf(Listing) }))).listings
}

export const readListing = async (txid: string): Promise<Listing> =>
  (await board.readerGet(`/classified/${txid}`, record({ listing: Listing }))).listing

/**
 * The name under the user's ads: "$ada", or else "Ada #12" (profile name and lowest number), or else the start of their
 * address.
 */
export async function readOwnLabel(address: string): Promise<string> {
  const of = encodeURIComponent(address)
  // The three lookups run side by side, and each turns its own failure into an empty answer. One
  // that fails therefore costs only its part of the label, and if all fail the address is still
  // left.
  const [{ name }, { owned }, profile] = await Promise.all([
    board.readerGet(`/names/for/${of}`, record({ name: maybe(text) })).catch(() => ({ name: undefined })),
    board.readerGet(`/owned/${of}`, record({ owned: listOf(count) })).catch(() => ({ owned: [] })),
    board.readerGet(`/profile-addr/${of}`, bookOf(record({ name: maybe(text) }))).catch(() => new Map()),
  ])
  const own = profile.get('profile')?.name
  // The length is checked because `Math.min` of nothing is Infinity. Numbers 40 and 12 give "#12".
  const lowest = owned.length > 0 ? `#${Math.min(...owned)}` : ''
  return name ? `$${name}` : [own, lowest].filter(Boolean).join(' ') || `${address.slice(0, 8)}…`
}

export function posterLabel({ poster, author_addr = '' }: Listing): string {
  const short = (address: string) => (address ? `${address.slice(0, 6)}…` : 'someone')
  // Without poster details, the author's address is all there is: "1abcdefgh" becomes "1abcde…".
  if (!poster) return short(author_addr)
  const { anon, alias, handle, name, number: held, addr = '' } = poster
  // Must stay ahead of the handle, name and number, so that none of them shows on an anonymous ad
  // even if the record has them.
  if (anon) return alias || 'anon'
  if (handle) return `$${handle}`
  // Joins whichever of the two exists, as in "Sam #7". Comparing with undefined keeps the number
  // 0, which a plain truth test would drop.
  return [name, held !== undefined && `#${held}`].filter(Boolean).join(' ') || short(addr)
}

export function priceText({ price, currency }: Pick<Listing, 'price' | 'currency'>): string {
  if (!price) return ''
  if (currency === 'USD') return `$${price}`
  // From one BSV upwards the price has two decimals, so 150,000,000 satoshis shows as "1.50 BSV".
  // That rounds, so this text is for display only; `priceField` writes the one that is read back.
  return price >= SATS_PER_BSV ? `${(price / SATS_PER_BSV).toFixed(2)} BSV` : `${groupDigits(price)} sats`
}

export function ageText(ts: number, now = unixNow()): string {
  const age = now - ts
  // Anything under two minutes shows as 1m, and so does a time slightly ahead of this clock, which
  // gives a negative age.
  if (age < 3600) return `${Math.max(1, Math.floor(age / 60))}m`
  return age < 86_400 ? `${Math.floor(age / 3600)}h` : `${Math.floor(age / 86_400)}d`
}

/**
 * The poster's own words come before the city they filed the ad under.
 */
export const placeOf = ({ location, city }: Listing): string => location || (city ? cityName(city) : '')

export interface Draft {
  category: Category
  title: string
  body: string
  /**
   * The label as typed, not the id; `adOf` looks up the id.
   */
  city: string
  location: string
  /**
   * Kept as text, so that half-typed amounts survive until `priceIn` reads them.
   */
  price: string
  currency: 'USD' | 'BSV'
  anon: boolean
  /**
   * Stays in the draft when the user switches back to their own name, but `adOf` then leaves it
   * out.
   */
  alias: string
}

export const NEW_AD: Draft = {
  category: 'for-sale',
  title: '',
  body: '',
  city: '',
  location: '',
  price: '',
  currency: 'USD',
  anon: false,
  alias: '',
}

/** A price of 1,000 or more in the BSV field is read as satoshis: nobody means 1,000 BSV. */
const SATS_FROM = 1000

/** The unit that a price is typed in. */
export function unitOf({ price, currency }: Pick<Draft, 'price' | 'currency'>): AmountUnit {
  if (currency === 'USD') return USD
  // Reads the text as BSV first and compares in satoshis. "0.5" is below the limit and stays BSV;
  // "2500" would be 2500 BSV, so it is taken as satoshis. `priceField` relies on the same limit.
  return amountIn(price, BSV) < SATS_FROM * SATS_PER_BSV ? BSV : SATS
}

/** Returns the draft's price in whole dollars or in satoshis, depending on its currency; 0 if the field is empty. */
export function priceIn(draft: Pick<Draft, 'price' | 'currency'>): number {
  // An empty field counts as 0, and `least` allows 0, because an ad may be free or have no price.
  const price = amountOf(draft.price.trim() || '0', unitOf(draft), { least: 0n })
  // The USD amount is in cents up to here, and the record takes whole dollars: "12.6" is 1260
  // cents and becomes 13.
  return draft.currency === 'USD' ? wholeDollars(price) : price
}

/** The price as text for its field, written so that `priceIn` can read it. */
function priceField({ price, currency }: Listing): string {
  if (!price) return ''
  if (currency === 'USD') return String(price)
  // Mirrors the limit in `unitOf`. 1500 BSV written as "1500" would be read back as 1500 satoshis,
  // so from 1000 BSV upwards the number of satoshis is written instead.
  return price / SATS_PER_BSV < SATS_FROM ? formatBsv(price) : String(price)
}

/**
 * Fills the form from a published ad. A category that isn't in the table becomes "for-sale",
 * because the select can only show known ones. Pictures have no place in a draft; `adOf` copies
 * them from the earlier ad.
 */
export const draftOf = (ad: Listing): Draft => ({
  category: CATEGORY_IDS.includes(ad.category as Category) ? (ad.category as Category) : 'for-sale',
  title: ad.title,
  body: ad.body,
  city: cityLabel(ad.city),
  location: ad.location ?? '',
  price: priceField(ad),
  currency: ad.currency === 'BSV' ? 'BSV' : 'USD',
  // An anonymous ad stays anonymous when it is changed.
  anon: ad.poster?.anon === true,
  alias: ad.poster?.alias ?? '',
})

/** Returns the fields of an ad's record. `changed` is the earlier ad that this one replaces, if there is one. */
export function adOf(draft: Draft, changed: Listing | null): Readonly<Record<string, unknown>> {
  const city = cityByLabel(draft.city)
  // An empty location is filled with the city's name, so "Tokyo, Japan" alone gives the location
  // "Tokyo".
  const location = draft.location.trim().slice(0, 80) || (city ? cityName(city) : '')
  // A city that isn't on the list is accepted if there is a location; the record then simply has
  // no `city`. "Tokyo" with an empty location is refused.
  if (draft.city.trim() && !city && !location)
    throw new Failure('invalid', 'That city is not on the list: pick one from it, or say where in "location".')
  // Optional keys are added only when they apply, so an ad under the user's own name has no `anon`
  // or `alias` at all. `parent` names the ad being replaced. Its pictures are copied along, since
  // the new record would otherwise be without them.
  return {
    title: draft.title.trim().slice(0, 140),
    body: draft.body.trim().slice(0, 8000),
    category: draft.category,
    location,
    price: priceIn(draft),
    currency: draft.currency,
    ...(city && { city }),
    ...(draft.anon && { anon: 1, alias: draft.alias.trim().slice(0, 40) || 'anon' }),
    ...(changed && { parent: changed.txid }),
    ...(changed && changed.imgs.length > 0 && { imgs: changed.imgs }),
  }
}

/**
 * `adOf` runs before the request is made, so a bad price or city throws at once and nothing is
 * sent. It throws directly rather than through the promise, so call this inside an async function
 * or a try block.
 */
export const postAd = (draft: Draft, changed: Listing | null): Promise<string> =>
  board.postSponsored('post', { p: 'morvik-classified', ...adOf(draft, changed) })

/**
 * Taking down is itself a new record: it names the ad as `parent` and sets `remove`.
 */
export async function takeDown({ title, txid }: Listing): Promise<string> {
  const client = communityClient({})
  return client.postSponsored('post', { p: 'morvik-classified', title, parent: txid, remove: 1 })
}
