// Reads listings, shops, reviews and orders from the reader.
import {
  anything,
  as,
  count,
  flag,
  listOf,
  MISFIT,
  maybe,
  number,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  TXID,
  text,
  words,
} from '#common/shape.ts'
import { askReader, bodyOf, readerAnswer, refusalOf } from '#reader/answer.ts'
import { Listing, type MarketListing } from './listing.ts'

/**
 * Sends a request to the reader's `/api`, and checks the answer. If the reader refuses and says why, the error has that
 * text.
 */
export async function marketApi<Value>(path: string, shape: Shape<Value>): Promise<Value> {
  const answer = await readerAnswer(`/api${path}`)
  if (!answer.ok) throw refusalOf(answer, `${path}: ${answer.status}`)
  return bodyOf(answer, shape)
}

const PAGE_LISTINGS = 60
const SEARCH_MAX = 60

export interface Filter {
  /** The category to show; null for all. */
  category: string | null
  search: string
}

const Page = record({ listings: listOf(Listing), total: maybe(count) })
type ListingPage = Read<typeof Page>

export function readListings({ category, search }: Filter, offset = 0): Promise<ListingPage> {
  const asked = search.trim().slice(0, SEARCH_MAX)
  const filters = [
    category && `&category=${encodeURIComponent(category)}`,
    asked && `&q=${encodeURIComponent(asked)}`,
  ].filter(Boolean)
  return marketApi(`/market?limit=${PAGE_LISTINGS}&offset=${offset}${filters.join('')}`, Page)
}

/** Whether a listing matches the filter. Only searches its title and text; the reader may search more. */
export function fits({ title, body, category }: MarketListing, filter: Filter): boolean {
  const asked = filter.search.trim().toLowerCase()
  if (filter.category && category !== filter.category) return false
  return !asked || title.toLowerCase().includes(asked) || body.toLowerCase().includes(asked)
}

const Offer = record({ txid: TXID, buyer: or(text, ''), amount: count, message: or(text, ''), status: or(text, '') })
export type MarketOffer = Read<typeof Offer>

const Bidder = record({ bidder_addr: maybe(words), bidder: maybe(words), amount: count })
const AuctionState = record({
  high: orNull(record({ amount: count })),
  bids: or(count, 0),
  ended: or(flag, false),
  winner: orNull(as(Bidder, ({ bidder_addr, bidder, amount }) => ({ bidder: bidder_addr ?? bidder ?? '', amount }))),
})
export type AuctionState = Read<typeof AuctionState>

const Shop = record({
  txid: TXID,
  name: or(text, ''),
  about: or(text, ''),
  policies: or(text, ''),
  ships_from: or(text, ''),
})
export type MarketShop = Read<typeof Shop>

const Details = record({
  listing: orNull(Listing),
  offers: listOf(Offer),
  auction: orNull(AuctionState),
  shop: orNull(Shop),
})
export type ListingDetails = Read<typeof Details>

/**
 * The highest known bid of each auction. Lists of listings don't include it, so it is remembered when the user looks at
 * the auction, or bids.
 */
const highBids = new Map<string, number>()
export const highBidOn = (txid: string): number => highBids.get(txid) ?? 0
export const noteHighBid = (txid: string, amount: number): void =>
  void highBids.set(txid, Math.max(amount, highBidOn(txid)))

export async function readListing(txid: string): Promise<ListingDetails> {
  const details = await marketApi(`/market/listing/${txid}`, Details)
  if (details.auction?.high) noteHighBid(txid, details.auction.high.amount)
  return details
}

const Listings = record({ listings: listOf(Listing) })

export const readShopListings = async (shop: string): Promise<MarketListing[]> =>
  (await marketApi(`/market/shop/${shop}`, Listings)).listings

export const readShopOf = async (address: string): Promise<MarketShop | null> =>
  (await marketApi(`/market/shops/of/${address}`, record({ shop: orNull(Shop) }))).shop

export const readListingsOf = async (seller: string): Promise<MarketListing[]> =>
  (await marketApi(`/market?seller=${encodeURIComponent(seller)}&limit=60`, Listings)).listings

/** A seller's listings, without those that were taken down. Includes sold-out ones. */
export const readSales = async (seller: string): Promise<MarketListing[]> =>
  (await askReader(`/api/market/seller/${seller}`, Listings)).listings.filter(({ active }) => active)

/**
 * Buyers can write any number into a review. An average above five could not be drawn as stars, and none of the
 * seller's listings would open.
 */
const Rating = as(number, (stars) => (stars >= 1 && stars <= 5 ? stars : MISFIT))

interface Reviews {
  count: number
  /** The average number of stars, from 1 to 5. 0 if there are no reviews. */
  mean: number
}

export async function readReviews(seller: string): Promise<Reviews> {
  const { reviews } = await marketApi(
    `/market/seller/${seller}`,
    record({ reviews: listOf(record({ rating: Rating })) }),
  )
  const sum = reviews.reduce((all, { rating }) => all + rating, 0)
  return { count: reviews.length, mean: reviews.length ? sum / reviews.length : 0 }
}

const Order = record({
  /** The txid of the buyer's payment, which is also the order's id. */
  txid: TXID,
  listing: orNull(TXID),
  title: or(text, ''),
  status: words,
  /** Satoshis. */
  total: or(count, 0),
  /** Unix seconds. */
  ts: or(number, 0),
  buyer: orNull(words),
  seller: orNull(words),
  escrow: or(as(anything, Boolean), false),
})
export type MarketOrder = Read<typeof Order>

const Orders = record({ buying: listOf(Order), selling: listOf(Order) })
export type MarketOrders = Read<typeof Orders>

export const readOrders = (address: string): Promise<MarketOrders> => marketApi(`/market/orders/${address}`, Orders)

export const readOrder = async (txid: string): Promise<MarketOrder | null> =>
  (await marketApi(`/market/order/${txid}`, record({ order: orNull(Order) }))).order

export const isEscrowed = ({ escrow, status }: Pick<MarketOrder, 'escrow' | 'status'>): boolean =>
  escrow || status === 'paid-escrow'
