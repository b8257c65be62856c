// Reads listings from the reader. The seller's record comes either as single fields, or as one text in `def`.
import { parseJson } from '#common/json.ts'
import {
  anything,
  as,
  count,
  listOf,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  readAs,
  record,
  type Shape,
  TXID,
  text,
  words,
} from '#common/shape.ts'
import { CARDS_CATEGORY, Card } from './cards.ts'
import type { Currency } from './texts.ts'

/** The fields that a changed listing copies from its earlier version, in their usual order. */
const LISTING_FIELDS = [
  ...['kind', 'title', 'body', 'price', 'currency', 'rails', 'imgs', 'qty', 'category', 'tags', 'condition', 'card'],
  ...['variants', 'ship', 'escrow', 'aff_bps', 'expires', 'auction', 'outpoint', 'digital', 'shop'],
] as const

export const MARKET_CATEGORIES = [
  ...[CARDS_CATEGORY, 'collectibles', 'art', 'fashion', 'home', 'electronics', 'books', 'music', 'games', 'toys'],
  ...['sports', 'food', 'crafts', 'vehicles', 'property', 'services', 'digital', 'other'],
] as const

export const TITLE_MAX = 120
export const BODY_MAX = 4000
export const QUANTITY_MAX = 1_000_000

export type ListingKind = 'good' | 'digital' | 'service' | 'ordinal'

const Auction = record({
  /** The lowest amount for the first bid. */
  reserve: or(number, 0),
  /** Unix seconds. */
  end: or(number, 0),
  min_inc: or(number, 1),
})
export type Auction = Read<typeof Auction>

const Known = record({
  txid: TXID,
  title: or(text, ''),
  body: or(text, ''),
  /** In cents or in satoshis, depending on `currency`. */
  price: or(count, 0),
  currency: or(oneOf('USD', 'BSV'), 'BSV' as Currency),
  kind: or(oneOf('good', 'digital', 'service', 'ordinal'), 'good' as ListingKind),
  imgs: listOf(words),
  category: or(words, ''),
  qty: or(count, 1),
  seller_addr: orNull(words),
  ts: or(number, 0),
  /** How many are left, if the reader counts them. */
  left: maybe(number),
  active: or(
    as(anything, (value) => value !== false && value !== 0),
    true,
  ),
  auction: maybe(Auction),
  shop: maybe(TXID),
  outpoint: maybe(words),
  /** More fields, if the listing is a trading card. */
  card: maybe(Card),
})

export type MarketListing = Read<typeof Known> & {
  /**
   * All fields of the listing, even those that this app does not use. Some of these are kept when the listing is
   * changed, such as `tags` and `ship`.
   */
  fields: Readonly<Record<string, unknown>>
}

/**
 * Reads a listing, whose fields may also be inside `def`. If a field is in both places, the one outside `def` counts.
 */
export const Listing: Shape<MarketListing> = (row) => {
  if (typeof row !== 'object' || row === null) return MISFIT
  const { def, ...own } = row as Record<string, unknown>
  const parsed: unknown = typeof def === 'string' ? parseJson(def) : null
  const written = (typeof parsed === 'object' ? parsed : null) as Record<string, unknown> | null
  const fields = { ...written, ...own }
  const seller_addr = own.seller_addr || own.seller || written?.seller_addr
  const known = Known({ ...fields, seller_addr })
  return known === MISFIT ? MISFIT : { ...known, fields }
}

/** Whether a listing is sold out. Services never are. */
export const isSoldOut = ({ left, kind }: Pick<MarketListing, 'left' | 'kind'>): boolean =>
  left !== undefined && left <= 0 && kind !== 'service'

export const listingOf = (row: unknown): MarketListing | null => readAs(Listing, row)

/** Returns the fields that a changed version copies from this listing. */
export function listingRecord({ fields, title, price, currency, kind }: MarketListing): Record<string, unknown> {
  const all: Readonly<Record<string, unknown>> = { ...fields, title, price, currency, kind }
  return Object.fromEntries(
    LISTING_FIELDS.flatMap((name) => {
      const value = all[name]
      if (value === undefined || value === null || (name === 'outpoint' && kind !== 'ordinal')) return []
      return [[name, value]]
    }),
  )
}

export const isTxid = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
