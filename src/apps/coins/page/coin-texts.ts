// How a coin's page writes amounts and stages.
import { formatMoneyCompact } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { wholeCoins } from '#pieces/coins/trade/quote.ts'
import type { CoinMarket } from '../reading/records.ts'

/** An amount of the coin, without its name. */
export const amountText = (amount: string | bigint, market: CoinMarket): string =>
  formatCompact(wholeCoins(BigInt(amount), market))

export const moneyOrDash = (sats: number | undefined, rate: number): string =>
  sats === undefined ? '—' : formatMoneyCompact(sats, rate)

/** Whether the coin's pool opens by itself, with the money in the coin's pot. This is so for coins of version 2. */
export const goesToPool = ({ coin }: CoinMarket): boolean => coin.pot.goesTo === 'pool'

export function stageText(market: CoinMarket): string {
  const { pool, ladder } = market
  if (pool?.open) return 'Pool open'
  if (ladder.graduated) return goesToPool(market) ? 'Graduated · pool opening' : 'Graduated'
  const part = ladder.total > 0 ? Math.round((100 * ladder.sold) / ladder.total) : 0
  return `Launching · ${part}%`
}

/** How a trade was made. Except for "sellback", the reader's own words can be shown as they are. */
export const routeText = (via: string): string => (via === 'sellback' ? 'sold back' : via)

/** How long the bar behind an offer to sell is, in percent: 100 for the largest offer. */
export function askPart(sats: number, asks: readonly { sats: number }[]): number {
  const largest = asks.reduce((most, ask) => Math.max(most, ask.sats), 1)
  return Math.round((100 * sats) / largest)
}
