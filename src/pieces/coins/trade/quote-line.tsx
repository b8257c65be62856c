import { formatBsvOrUsd } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { Details } from '#ui/lists/details.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import type { CoinMarketPage } from './market-page.ts'
import { coinsText, isDeal, priceText, type Quote } from './quote.ts'
import styles from './trade.module.css'
import type { TradeForm } from './use-trade-form.ts'

/** Above this price impact, the impact is highlighted, and the user is asked before they trade. */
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

/** The terms of a deal and, under its details, where the coins come from or go to. If there is no deal, says why. */
export function QuoteLine({ m, form, rate, quote }: LineProps & { quote: Quote }) {
  if (!isDeal(quote)) return <p className={styles.line}>{quote.none}</p>
  const { via, coins, sats, impact, extra } = quote
  const isBuying = form.side === 'buy'
  const isPool = m.route === 'pool'
  return (
    <div className={styles.terms}>
      <Facts
        rows={{
          ...(isBuying && { Costs: <b>{priceText(sats, rate)}</b> }),
          ...(!isBuying && coins !== form.coins && { Takes: `${coinsText(coins, m)} of them` }),
          ...(impact !== undefined && {
            'Price impact': (
              <span className={impact > HIGH_IMPACT ? styles.warn : undefined}>{(impact * 100).toFixed(2)}%</span>
            ),
          }),
          ...(isPool && { Fee: '2.3%' }),
        }}
      />
      <Details>
        {isBuying ? 'From' : 'To'} {via}
        {isPool && ' · 0.3% stays in the pool'}
        {extra !== undefined && ` · plus about ${groupDigits(extra)} sats for the token index and the network`}
      </Details>
    </div>
  )
}
