// The form for a listing, and the record that is made from it.
import { isOutpoint } from '#chain/tx/outpoint.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { amountIn, amountOf, tokens } from '#common/texts/typed-amount.ts'
import { CARDS_CATEGORY, type Card, cardFormOf, cardRecord, cardTitle, EMPTY_CARD } from '../cards.ts'
import {
  type Auction,
  BODY_MAX,
  type ListingKind,
  listingRecord,
  type MarketListing,
  QUANTITY_MAX,
  TITLE_MAX,
} from '../listing.ts'
import { type BsvUnit, type Currency, priceUnit } from '../texts.ts'

export interface SellForm {
  kind: ListingKind
  title: string
  body: string
  price: string
  currency: Currency
  /** The unit of a price in BSV. */
  unit: BsvUnit
  category: string
  quantity: string
  /** The outpoint of the piece, if an ordinal is for sale. */
  outpoint: string
  /** A picture. For a trading card, it shows the front, and `back` shows the back. */
  picture: File | null
  back: File | null
  card: Card
  auction: boolean
  reserve: string
  days: string
  /** Whether to show the listing in the seller's shop. */
  inShop: boolean
}

export const EMPTY_FORM: SellForm = {
  kind: 'good',
  title: '',
  body: '',
  price: '',
  currency: 'USD',
  unit: 'sats',
  category: 'other',
  quantity: '1',
  outpoint: '',
  picture: null,
  back: null,
  card: EMPTY_CARD,
  auction: false,
  reserve: '',
  days: '3',
  inShop: true,
}

/** Whether this is a trading card, which needs pictures of both sides. */
export const sellsCard = ({ kind, category }: Pick<SellForm, 'kind' | 'category'>): boolean =>
  kind !== 'ordinal' && category === CARDS_CATEGORY

/**
 * Returns a form for the next listing. Keeps fields that often stay the same, such as the category and the currency.
 */
export function nextForm(form: SellForm): SellForm {
  const { graded, grader, condition } = form.card
  const card = { ...EMPTY_CARD, graded, grader, condition }
  const own = { title: '', body: '', price: '', outpoint: '', picture: null, back: null, card }
  return { ...form, ...own, quantity: '1', auction: false, reserve: '' }
}

const DAY = 86_400

/** Returns the form to edit an existing listing. */
export function formOf(listing: MarketListing, now = unixNow()): SellForm {
  const { kind, title, body, price, currency, category, fields, outpoint = '', auction, shop } = listing
  const typed = (amount: number) => (currency === 'USD' ? (amount / 100).toFixed(2) : String(amount))
  const days = auction ? Math.round((auction.end - now) / DAY) : Number.NaN
  return {
    ...EMPTY_FORM,
    kind,
    title,
    body,
    currency,
    category: category || 'other',
    outpoint,
    // An auction has no price, so don't show a 0.
    price: auction && !price ? '' : typed(price),
    quantity: fields.qty ? String(fields.qty) : '1',
    card: cardFormOf(listing.card),
    ...(auction && {
      auction: true,
      reserve: typed(auction.reserve),
      days: Number.isFinite(days) ? String(Math.min(7, Math.max(1, days))) : '3',
    }),
    // Only show the listing in the shop if it was there before.
    inShop: shop !== undefined,
  }
}

/** By how much a bid must beat the highest one, unless a site chose another step: 100 cents, or 1,000 satoshis. */
export const stepOf = (currency: Currency): number => (currency === 'USD' ? 100 : 1_000)

interface Around {
  /** The earlier version of the listing, if the seller is changing one. */
  edited?: MarketListing | null
  /** The seller's shop. */
  shop?: { txid: string } | null
  imgs: readonly string[]
}

/** Returns the record to sign. Throws an error for the user if something in the form is wrong. */
export function listingToSign(form: SellForm, { edited, shop, imgs }: Around): { p: string } & Fields {
  const { kind, currency, unit, category } = form
  const auction = form.auction && kind !== 'ordinal' ? auctionOf(form, edited?.auction) : null
  const typed = priceUnit(currency, unit)
  // The form hides the price of an auction, so a price that was typed earlier must not cause an error.
  const price = auction
    ? Number(amountIn(form.price, typed))
    : amountOf(form.price, typed, { least: 0n, missing: 'Name its price.' })
  const card = sellsCard(form) ? form.card : null
  const outpoint = form.outpoint.trim()
  if (kind === 'ordinal' && !isOutpoint(outpoint))
    throw new Failure('invalid', 'an ordinal listing needs the outpoint (txid_vout) of a piece you hold')
  const { auction: _, shop: before, ...kept } = edited ? listingRecord(edited) : {}
  return {
    ...kept,
    p: 'morvik-listing',
    kind,
    title: (form.title.trim() || (card ? cardTitle(card) : '')).slice(0, TITLE_MAX),
    body: form.body.trim().slice(0, BODY_MAX),
    price,
    currency,
    category,
    imgs,
    qty: kind === 'ordinal' ? 1 : quantityIn(form.quantity),
    ...(card && { card: cardRecord(card) }),
    ...(kind === 'ordinal' && { outpoint }),
    ...(shop ? form.inShop && { shop: shop.txid } : before !== undefined && { shop: before }),
    ...(auction && { auction }),
    ...(edited && { replaces: edited.txid }),
  }
}

type Fields = Readonly<Record<string, unknown>>

export const THINGS = tokens('things', 0)

const quantityIn = (typed: string): number =>
  Math.min(QUANTITY_MAX, Math.max(1, amountOf(typed.trim() || '1', THINGS, { least: 0n })))

function auctionOf({ currency, unit, reserve, days }: SellForm, before: Auction | undefined): Auction {
  const least = reserve.trim() ? amountOf(reserve, priceUnit(currency, unit), { least: 0n }) : 0
  const now = unixNow()
  // Keep the end of a running auction: people who have bid rely on it.
  const end = before && before.end > now ? before.end : now + Number(days) * DAY
  return { reserve: least, end, min_inc: stepOf(currency) }
}
