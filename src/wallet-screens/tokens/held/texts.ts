import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'

/** From this many satoshis on, an amount in BSV needs no more than four decimals. */
const MUCH_SATS = 1_000_000

/** What tokens are worth, in BSV while no rate is known. */
export function formatHoldingValue(sats: number, rate: number): string {
  return rate > 0 ? formatUsd(sats / rate) : `${(sats / SATS_PER_BSV).toFixed(sats < MUCH_SATS ? 8 : 4)} BSV`
}

/** 0.05 → "+5.0%"; empty when it is unknown. */
export function formatTokenChange(fraction: number | null | undefined): string {
  if (typeof fraction !== 'number') return ''
  return `${fraction >= 0 ? '+' : ''}${(fraction * 100).toFixed(1)}%`
}
