/*
 * Draws a card with how much of a coin's ladder has sold and what the next step costs, taken
 * straight from the market record, with no state of its own.
 */
import { formatBsvOrUsd } from '#common/texts/money.ts'
import { Card } from '#ui/lists/card.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import type { CoinMarket } from '../reading/records.ts'
import { amountText, goesToPool } from './coin-texts.ts'
import styles from './page.module.css'

export function LadderPanel({ market, rate }: { market: CoinMarket; rate: number }) {
  // An absent `next` reads as sold out, whatever the counts say. The bar divides by at least 1, so
  // 0 of 0 steps gives 0, not NaN; 30 of 120 gives 25.
  const { sold, total, next } = market.ladder
  return (
    <Card className={styles.ladder}>
      <h2>
        Ladder{' '}
        <small>
          · {sold} of {total} steps sold
        </small>
      </h2>
      <ProgressBar label="Steps sold" value={Math.round((100 * sold) / Math.max(1, total))} />
      <p>
        {next
          ? `Next step: ${amountText(next.amt, market)} $${market.coin.symbol} for ${formatBsvOrUsd(next.price, rate)}.`
          : 'Every step has sold.'}
        {goesToPool(market) && ' When the last step sells, the pot and the coins held back open its pool.'}
      </p>
    </Card>
  )
}
