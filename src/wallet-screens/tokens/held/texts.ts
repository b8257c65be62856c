import { SATS_PER_BSV } from '#common/texts/money.ts'
import { groupWhole } from '#common/texts/numbers.ts'

/** From here on BSV needs no more than four decimals. */
const MUCH_SATS = 1_000_000

/** What tokens are worth: "$1,234", "$12.34", "$0.012", "<$0.01"; in BSV while no rate is known. */
export function formatHoldingValue(sats: number, rate: number): string {
  if (!(rate > 0)) return `${(sats / SATS_PER_BSV).toFixed(sats < MUCH_SATS ? 8 : 4)} BSV`
  const usd = sats / rate
  if (usd >= 1000) return `$${groupWhole(usd)}`
  if (usd >= 1) return `$${usd.toFixed(2)}`
  return usd >= 0.01 ? `$${usd.toFixed(3)}` : '<$0.01'
}

/** 0.05 → "+5.0%"; empty when it is unknown. */
export function formatTokenChange(fraction: number | null | undefined): string {
  if (typeof fraction !== 'number') return ''
  return `${fraction >= 0 ? '+' : ''}${(fraction * 100).toFixed(1)}%`
}
