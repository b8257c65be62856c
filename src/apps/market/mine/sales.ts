// Every kind of thing that the user sells, as a row of the same list: its price, and what its two buttons do.
import { forgetListing as forgetTokens, type TokenListingCacheEntry } from '#chain/tokens/own-listings.ts'
import { unixNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { count, flag, listOf, maybe, number, or, record, words } from '#common/shape.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { type AmountUnit, amountOf, SATS, USD, wholeDollars } from '#common/texts/typed-amount.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { isSoldOut, listingRecord, type MarketListing } from '#people/market/listing.ts'
import { writeRecord } from '#people/market/records.ts'
import { takeDown } from '#people/market/selling/publish.ts'
import { priceUnit, satsText, tagText, usdText } from '#people/market/texts.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { type ListingCacheEntry, ownListings } from '#pieces/listings/own-listings.ts'
import { forgetListing, repriceListing, takeBackListing, takeBackListings } from '#pieces/listings/sell.ts'
import { askReader } from '#reader/answer.ts'
import { type Ad, changedAd, removeAd } from './own-ads.ts'
import { repriceTokens, takeBackTokens } from './own-tokens.ts'

export interface Sale {
  key: string
  title: string
  /** The text on its price tag. */
  price: string
  /** The price in satoshis; missing if it is set in dollars, or if an ad names none. */
  sats?: number
  /** What the field for the price starts with; null for an auction, which has no price to change. */
  typed: string | null
  unit: AmountUnit
  /** Says below the price field which price the ad will show, because ads have only whole dollars. */
  priced?: (amount: bigint) => string
  /** Whether its title can be changed, too. */
  hasTitle: boolean
  /** Whether the thing is sold out, and nobody can buy it until the seller has more. */
  isSoldOut?: boolean
  /** Takes the price in the smallest unit; returns what to tell the user. */
  change: (price: number, title: string) => Promise<string>
  remove: () => Promise<string>
  /** Removes a sale that is over from this device's list. */
  forget?: (over: SaleOver) => void
}

const sats = (amount: number): string => `${groupDigits(amount)} sats`

/** The fields that are the same for everything that is locked on chain while it is for sale. */
const LOCKED = { unit: SATS, hasTitle: false } as const

/**
 * Adds listings that only the reader knew to the device's list. Call this before changing them: if the change fails,
 * they are still for sale, and the user needs the list to take them back.
 */
function keep(entries: readonly ListingCacheEntry[]): void {
  const known = new Set(ownListings.all().map(({ lock }) => outpointKey(lock)))
  const unknown = entries.filter(({ lock }) => !known.has(outpointKey(lock)))
  if (unknown.length > 0) ownListings.add(...unknown)
}

/** If the request was refused, adds to the error that somebody may have bought the piece. */
function maybeSold(error: unknown): never {
  if (codeOf(error) !== 'refused') throw error
  const text = `${messageOf(error)} If someone bought it, forget it in your Library, under For sale.`
  throw new Failure('refused', text, { cause: error })
}

export const pieceSale = (entry: ListingCacheEntry): Sale => ({
  ...LOCKED,
  key: entry.lock,
  title: entry.name,
  price: sats(entry.price),
  sats: entry.price,
  typed: String(entry.price),
  change: async (price) => {
    keep([entry])
    await repriceListing(entry, price).catch(maybeSold)
    return `${entry.name} is listed at ${sats(price)} now.`
  },
  remove: async () => {
    keep([entry])
    await takeBackListing(entry).catch(maybeSold)
    return `${entry.name} is back in your wallet.`
  },
  forget: forgetListing,
})

export const tokenSale = (entry: TokenListingCacheEntry): Sale => ({
  ...LOCKED,
  key: entry.lock,
  title: `${formatTokenAmount(entry.amt, entry.dec)} ${entry.sym}`,
  price: sats(entry.price),
  sats: entry.price,
  typed: String(entry.price),
  change: async (price) => {
    await repriceTokens(entry, price)
    return `${entry.sym} is listed at ${sats(price)} now.`
  },
  remove: async () => {
    await takeBackTokens(entry)
    return `Your ${entry.sym} is back in your wallet.`
  },
  forget: forgetTokens,
})

const SAVED = 'Saved. The change shows once the network has it, a minute or so.'
const GONE = 'Taken down.'

export function listingSale(listing: MarketListing): Sale {
  const { txid, title, price, currency, kind, auction } = listing
  const isUsd = currency === 'USD'
  return {
    key: txid,
    title,
    price: auction ? tagText(listing) : isUsd ? usdText(price) : satsText(price),
    ...(!isUsd && { sats: auction?.reserve ?? price }),
    typed: auction ? null : !price ? '' : isUsd ? (price / 100).toFixed(2) : String(price),
    unit: priceUnit(currency),
    hasTitle: true,
    isSoldOut: isSoldOut(listing),
    change: async (next, name) => {
      const kept = listingRecord(listing)
      await writeRecord({ ...kept, p: 'morvik-listing', kind, title: name, price: next, currency, replaces: txid })
      return SAVED
    },
    remove: async () => {
      await takeDown(listing)
      return GONE
    },
  }
}

export function adSale(ad: Ad): Sale {
  const { txid, title, price, currency } = ad
  const isUsd = currency === 'USD'
  const priced = (amount: number) => (isUsd ? `$${amount}` : sats(amount))
  return {
    key: txid,
    title,
    price: price ? priced(price) : 'no price',
    ...(price && !isUsd && { sats: price }),
    typed: price ? String(price) : '',
    ...(isUsd ? { unit: USD, priced: (cents) => `$${wholeDollars(Number(cents))} in the ad` } : { unit: SATS }),
    hasTitle: true,
    change: async (next, name) => {
      await writeRecord(changedAd(ad, name, isUsd ? wholeDollars(next) : next))
      return SAVED
    },
    remove: async () => {
      await removeAd(ad)
      return GONE
    },
  }
}

/** Whether an editor has no changes. Listing the same thing again would cost a fee for nothing. */
export const isUnchanged = (sale: Sale, typed: string | null, title: string): boolean =>
  typed === sale.typed && title.trim() === sale.title

/** The new price of a sale; throws if what was typed is not a price. */
export const priceIn = ({ unit }: Sale, typed: string): number =>
  amountOf(typed, unit, { missing: 'Name a price above zero.' })

const Numbers = record({
  coins: listOf(
    record({
      outpoint: words,
      number: count,
      listed: or(flag, false),
      price: maybe(number),
    }),
  ),
})

/** Reads which user numbers this user has for sale, including those that were listed on another device. */
export async function readNumbersForSale(): Promise<ListingCacheEntry[]> {
  const { seller } = await window.quenrix.wallet.lockAddress()
  const { coins } = await askReader(`/api/market/mine/${seller}`, Numbers)
  return coins.flatMap(({ outpoint, number: held, listed, price }) => {
    const lock = outpointKey(outpoint)
    return listed && price
      ? [{ lock, coin: lock, name: `User Number ${held}`, price, number: held, ts: unixNow() * 1000 }]
      : []
  })
}

/** Takes back as many of the listings as possible. Returns what to tell the user. */
export async function takeBackAll(entries: readonly ListingCacheEntry[]): Promise<string> {
  keep(entries)
  const { moved, txids, fee, stopped, leftBehind } = await takeBackListings(entries.map(({ lock }) => lock))
  const done = `${moved} back in your wallet, in ${counted(txids.length, 'transaction')}; network fee ${sats(fee)}.`
  const rest = stopped && ` Stopped: ${stopped}. The rest are still for sale; take them back again.`
  const left =
    leftBehind.length > 0 && ` ${leftBehind.length} were not taken back: bought already, or listed by another key.`
  return [done, rest, left].filter(Boolean).join('')
}
