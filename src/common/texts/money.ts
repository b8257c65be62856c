// Amounts as people read and type them. A rate is satoshis for one US dollar; it is missing or 0 as long as nobody
// knows it.
import { cutZeros, formatSmallNumber, groupWhole } from './numbers.ts'

export const SATS_PER_BSV = 100_000_000

type Maybe = number | null | undefined

/** Satoshis as a BSV amount, exact, at most eight decimals: 123456789012 → "1,234.56789012". */
export function formatBsv(satoshis: number): string {
  const size = Math.abs(satoshis)
  const fraction = String(size % SATS_PER_BSV).padStart(8, '0')
  return `${satoshis < 0 ? '-' : ''}${cutZeros(`${groupWhole(Math.floor(size / SATS_PER_BSV))}.${fraction}`)}`
}

/** Like `formatBsv`, but without commas between thousands. */
export const bsvDecimalText = (sats: number): string => cutZeros((sats / SATS_PER_BSV).toFixed(8))

/** A balance in BSV with four decimals, never rounded up: 123456789 → "1.2345". */
export const shortBsv = (sats: number): string => (Math.floor(Math.max(0, sats) / 10_000) / 10_000).toFixed(4)

const dollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' })

/** Cuts off digits that are only noise: 1.15 * 100 gives 114.99999999999999. */
const withoutNoise = (usd: number): number => Number(usd.toPrecision(12))

/** 1234.5 → "$1,234.50"; "under $0.01" for a part of a cent; "—" if it is not a number. */
export function formatUsd(usd: Maybe): string {
  if (typeof usd !== 'number' || !Number.isFinite(usd)) return '—'
  return usd > 0 && usd < 0.01 ? 'under $0.01' : dollars.format(withoutNoise(usd))
}

/** Like formatUsd, but never rounded up: 12.349 → "$12.34". For amounts that follow "at least". */
export const formatLeastUsd = (usd: number): string => formatUsd(Math.floor(withoutNoise(usd * 100)) / 100)

/**
 * A price in BSV, and what it is worth: "0.02 BSV ($0.50)". Only BSV if the price is 0, or if `usdPerBsv` is missing.
 */
export function bsvAndDollars(sats: number, usdPerBsv?: Maybe): string {
  const bsv = `${formatBsv(sats)} BSV`
  return usdPerBsv && sats > 0 ? `${bsv} (${formatUsd((sats / SATS_PER_BSV) * usdPerBsv)})` : bsv
}

/** The price of one coin, often far below a cent: "$0.0₄123", or "0.5 sats" without a rate. */
export function formatPriceSats(sats: Maybe, rate?: Maybe): string {
  if (!sats || !Number.isFinite(sats) || sats < 0) return '—'
  return rate ? `$${formatSmallNumber(sats / rate)}` : `${formatSmallNumber(sats)} sats`
}

/** What an amount is worth, or the amount itself while no rate is known. */
export function formatBsvOrUsd(sats: Maybe, rate?: Maybe): string {
  if (!rate) return `${bsvDecimalText(sats ?? 0)} BSV`
  const usd = (sats ?? 0) / rate
  if (usd >= 1000) return `$${groupWhole(usd)}`
  // From one dollar on, show two decimals, because "$1.000" could be read as a thousand dollars.
  if (usd >= 0.01) return `$${usd.toFixed(usd >= 0.9995 ? 2 : 3)}`
  return `$${formatSmallNumber(usd, 2)}`
}

/** Volumes and market values: "$1.25M", "$3.4K", "0.12 BSV". */
export function formatMoneyCompact(sats: Maybe, rate?: Maybe): string {
  if (!rate) {
    const bsv = (sats ?? 0) / SATS_PER_BSV
    const rounded = bsv.toPrecision(2)
    return `${bsv >= 100 ? groupWhole(Number(rounded)) : rounded} BSV`
  }
  const usd = (sats ?? 0) / rate
  if (usd >= 1e9) return `$${(usd / 1e9).toFixed(2)}B`
  if (usd >= 1e6) return `$${(usd / 1e6).toFixed(2)}M`
  if (usd >= 1e3) return `$${(usd / 1e3).toFixed(1)}K`
  if (usd >= 1) return `$${usd.toFixed(usd >= 100 ? 0 : 2)}`
  return `$${formatSmallNumber(usd, 2)}`
}
