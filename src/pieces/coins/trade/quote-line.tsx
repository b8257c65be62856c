import { formatBsvOrUsd } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { CoinMarketPage } from './market-page.ts'
import { coinsText, isDeal, priceText, type Quote } from './quote.ts'
import styles from './trade.module.css'
import type { TradeForm } from './use-trade-form.ts'

/** From here on the price of a pool is called out, and asked about. */
export const HIGH_IMPACT = 0.05

interface LineProps {
  m: CoinMarketPage
  form: TradeForm
  rate: number
}

export function LimitLine({ m, form: { coins, asking }, rate }: LineProps) {
  return (
    <p className={styles.line}>
      {coins > 0n && asking > 0
        ? `Anyone can buy ${coinsText(coins, m)} for ${formatBsvOrUsd(asking, rate)}, paid straight to you. You can take it back any time.`
        : 'List coins at your own price: the order book shows it, and whoever buys it pays you directly.'}
    </p>
  )
}

/** Where the coins come from or go to, and everything it costs; or why there is no deal. */
export function QuoteLine({ m, form, rate, quote }: LineProps & { quote: Quote }) {
  if (!isDeal(quote)) return <p className={styles.line}>{quote.none}</p>
  const { via, coins, sats, impact, extra } = quote
  const isBuying = form.side === 'buy'
  return (
    <p className={styles.line}>
      {isBuying ? `From ${via} · costs ` : `To ${via}`}
      {isBuying && <b>{priceText(sats, rate)}</b>}
      {!isBuying && coins !== form.coins && ` · takes ${coinsText(coins, m)} of them`}
      {impact !== undefined && (
        <span className={impact > HIGH_IMPACT ? styles.warn : undefined}>
          {` · price impact ${(impact * 100).toFixed(2)}%`}
        </span>
      )}
      {m.route === 'pool' && ' · 2.3% fee (0.3% stays in the pool)'}
      {extra !== undefined && ` · plus about ${groupDigits(extra)} sats for the token index and the network`}
    </p>
  )
}
