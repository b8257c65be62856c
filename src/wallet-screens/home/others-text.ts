import { formatLeastUsd, formatUsd } from '#common/texts/money.ts'
import type { Holdings } from '#ui/coins/coins-hub.ts'
import { chainHoldings, mneeHolding, tokenHoldings } from './holding.ts'

/**
 * What the wallet holds besides BSV: "$1,350.00 in other coins"; null if there seems to be nothing. Says "at least" if
 * a part is unknown. Tokens without a price don't count, since anybody can send them.
 */
export function othersText({
  mnee,
  mneeError,
  chains,
  hasOtherChains,
  rows,
  rowsError,
  rate,
}: Pick<Holdings, 'mnee' | 'mneeError' | 'chains' | 'hasOtherChains' | 'rows' | 'rowsError' | 'rate'>) {
  const coins = [mneeHolding(mnee, mneeError), ...chainHoldings(chains)]
  const usd = [...coins, ...tokenHoldings(rows ?? [], rate)].reduce((sum, holding) => sum + (holding.usd ?? 0), 0)
  // Tokens that the reader did not answer for come from the wallet's own list, which has no prices.
  const areTokensRead = rows !== null && !(rowsError && rows.some(({ from }) => from !== undefined))
  const areRead = !hasOtherChains && areTokensRead && chains.accounts !== null && !chains.tokens.partly?.length
  const isWhole = areRead && coins.every((coin) => coin.usd !== null)
  if (usd >= 0.01) return `${isWhole ? formatUsd(usd) : `at least ${formatLeastUsd(usd)}`} in other coins`
  if (coins.some((coin) => coin.isHeld && coin.usd === null)) return 'more in other coins'
  return coins.some(({ unread }) => unread) ? 'some coins not read yet' : null
}
