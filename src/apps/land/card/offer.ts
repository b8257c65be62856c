// What can be bought in the open district, and for how much.
import { bsvAndDollars, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { Quote } from '#games/land/quote.ts'
import type { Parcels } from './parcels.ts'

const MANY = 1_000

export const bsv = (sats: number, decimals: number): string => `${(sats / SATS_PER_BSV).toFixed(decimals)} BSV`

export function priceWords(parcels: Parcels | undefined): string {
  if (!parcels) return '…'
  const { quote, free } = parcels
  if (!quote) return free.length > 0 ? '…' : 'every plot here is founded'
  const { sats, usd, left } = quote
  if (!quote.mayFound && quote.why) return quote.why
  if (!quote.mayFound && quote.vykOnly) return 'for Glimwick holders only'
  if (quote.free) return 'free for you'
  if (sats === null) return '…'
  if (sats > 0)
    return `${groupDigits(sats)} sats${usd === null ? '' : ` (${usd < 0.01 ? '' : 'about '}${formatUsd(usd)})`}`
  return left === null ? 'free' : `free · ${groupDigits(left)} left today`
}

interface Offer {
  readonly label: string
  readonly ids: readonly string[]
  /** The price of all these plots in satoshis; null if it is unknown. */
  readonly sats: number | null
}

/** Describes the button that buys the first unclaimed plot. */
export function offerOne(parcels: Parcels | undefined): Offer {
  const [first] = parcels?.free ?? []
  if (!parcels || !first) return { label: 'Buy', ids: [], sats: null }
  const { rows, quote } = parcels
  return { label: first === rows[0]?.parcel ? 'Buy the Seat' : 'Buy a plot', ids: [first], sats: quote?.sats ?? null }
}

/**
 * Describes the button that buys all unclaimed plots, or as many as the user may still found today. Returns null if
 * that is fewer than two.
 */
export function offerAll(parcels: Parcels | undefined, isFounder: boolean): Offer | null {
  if (!parcels) return null
  const { free, quote } = parcels
  const limit = isFounder || quote?.left == null ? MANY : Math.max(0, quote.left)
  const ids = free.slice(0, limit)
  if (ids.length < 2) return null
  const sats = quote?.sats == null ? null : quote.sats * ids.length
  const rate = quote?.usd && quote.sats ? (quote.usd / quote.sats) * SATS_PER_BSV : null
  const price = sats ? ` · ${bsvAndDollars(sats, rate)}` : ''
  return { label: `Buy all ${groupDigits(ids.length)} unclaimed plots${price}`, ids, sats }
}

/** Returns a sentence about the price of founding a plot here; an empty text if the price is unknown. */
export function costWords(quote: Quote | null): string {
  if (!quote || quote.sats === null) return ''
  if (quote.free) return ' Founding is free for you.'
  if (quote.sats === 0) return ' Founding costs only the transaction fee.'
  const cents = quote.usd
    ? `: ${quote.usd < 0.01 ? 'under 1' : (quote.usd * 100).toFixed(0)}¢ to the network plus the deed's fee`
    : ''
  return ` Founding costs ${groupDigits(quote.sats)} sats (${bsv(quote.sats, 5)})${cents}.`
}
