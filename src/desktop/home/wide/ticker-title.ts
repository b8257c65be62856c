import { formatUsd } from '#common/texts/money.ts'
import type { PriceState } from '#ui/coins/bsv-price.ts'

/** The text that appears when the mouse rests on the price. */
export function tickerTitle({ usd, change24h, stale, source }: PriceState): string {
  const moved =
    change24h !== null &&
    `; ${change24h >= 0 ? 'up' : 'down'} ${Math.abs(change24h).toFixed(2)}% over the last 24 hours`
  const doubt = stale && ' (may be out of date: the price could not be read lately)'
  return `1 BSV = ${formatUsd(usd)}, from ${source}${moved || ''}${doubt || ''}. Press to open the wallet.`
}
