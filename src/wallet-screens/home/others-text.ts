import { formatLeastUsd, formatUsd } from '#common/texts/money.ts'
import type { Holdings } from '#ui/coins/coins-hub.ts'
import { chainHoldings, mneeHolding, tokenHoldings } from './holding.ts'

/**
 * What everything except BSV is worth: "$1,350.00 in other coins", or "at least …" while some of it has no price or
 * could not be read. null if there is nothing, once that is known. Tokens without a price count for nothing here, since
 * anyone may send some.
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
  // Tokens that only the wallet itself has counted have no price.
  const areTokensRead = rows !== null && !(rowsError && rows.some(({ from }) => from !== undefined))
  const areRead = !hasOtherChains && areTokensRead && chains.accounts !== null && !chains.tokens.partly?.length
  const isWhole = areRead && coins.every((coin) => coin.usd !== null)
  if (usd >= 0.01) return `${isWhole ? formatUsd(usd) : `at least ${formatLeastUsd(usd)}`} in other coins`
  if (coins.some((coin) => coin.isHeld && coin.usd === null)) return 'more in other coins'
  return coins.some(({ unread }) => unread) ? 'some coins not read yet' : null
}
