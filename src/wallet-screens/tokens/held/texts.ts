import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'

/** Amounts of at least this many satoshis are shown with only four decimal places. */
const MUCH_SATS = 1_000_000

/** What tokens are worth, in dollars. In BSV if the price is unknown. */
export function formatHoldingValue(sats: number, rate: number): string {
  return rate > 0 ? formatUsd(sats / rate) : `${(sats / SATS_PER_BSV).toFixed(sats < MUCH_SATS ? 8 : 4)} BSV`
}

/** A change of the price as text: 0.05 → "+5.0%". Empty if unknown. */
export function formatTokenChange(fraction: number | null | undefined): string {
  if (typeof fraction !== 'number') return ''
  return `${fraction >= 0 ? '+' : ''}${(fraction * 100).toFixed(1)}%`
}
