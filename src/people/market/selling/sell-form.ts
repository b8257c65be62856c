// What a seller fills in, and the listing that is made from it.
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
  /** For prices in BSV. */
  unit: BsvUnit
  category: string
  quantity: string
  /** For an ordinal: where the piece lies. */
  outpoint: string
  /** For a trading card, its front. */
  picture: File | null
  back: File | null
  card: Card
  auction: boolean
  reserve: string
  days: string
  /** Whether it goes into the seller's shop, if there is one. */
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

/** Whether it is sold as a trading card, which needs pictures of both sides. */
export const sellsCard = ({ kind, category }: Pick<SellForm, 'kind' | 'category'>): boolean =>
  kind !== 'ordinal' && category === CARDS_CATEGORY

/** The form for the next thing to sell. It keeps what is often the same again, such as the kind, the category and the currency. */
export function nextForm(form: SellForm): SellForm {
  const { graded, grader, condition } = form.card
  const card = { ...EMPTY_CARD, graded, grader, condition }
  const own = { title: '', body: '', price: '', outpoint: '', picture: null, back: null, card }
  return { ...form, ...own, quantity: '1', auction: false, reserve: '' }
}

const DAY = 86_400

/** The form to edit a listing. */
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
    // An auction has no price of its own: nobody typed that 0.
    price: auction && !price ? '' : typed(price),
    quantity: fields.qty ? String(fields.qty) : '1',
    card: cardFormOf(listing.card),
    ...(auction && {
      auction: true,
      reserve: typed(auction.reserve),
      days: Number.isFinite(days) ? String(Math.min(7, Math.max(1, days))) : '3',
    }),
    // A listing that was not in the shop stays out of it until the seller chooses otherwise.
    inShop: shop !== undefined,
  }
}

/** The least by which a bid must rise: a dollar, or 1,000 satoshis. */
export const stepOf = (currency: Currency): number => (currency === 'USD' ? 100 : 1_000)

interface Around {
  /** The listing that the new one replaces. */
  edited?: MarketListing | null
  /** The seller's shop. */
  shop?: { txid: string } | null
  imgs: readonly string[]
}

/** The listing to sign. If it can't be sold like this, throws a sentence that says why. */
export function listingToSign(form: SellForm, { edited, shop, imgs }: Around): { p: string } & Fields {
  const { kind, currency, unit, category } = form
  const auction = form.auction && kind !== 'ordinal' ? auctionOf(form, edited?.auction) : null
  const typed = priceUnit(currency, unit)
  // An auction needs no price and its form shows none, so what was typed there earlier must not stop the seller.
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
  // People who have bid rely on the end that they were told.
  const end = before && before.end > now ? before.end : now + Number(days) * DAY
  return { reserve: least, end, min_inc: stepOf(currency) }
}
