/*
 * Turns one market reading into the heading of the coin's page: picture, name, stage and price,
 * then a list of figures. It keeps no state and requests no data itself, so the figures change
 * when the page passes a newer `market`. Amounts are formatted before they reach the list, which
 * simply prints name and value pairs.
 */
import { formatPriceSats } from '#common/texts/money.ts'
import { changeClass, formatChangePct, groupDigits } from '#common/texts/numbers.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { coinPicture } from '../reading/markets.ts'
import type { CoinMarket } from '../reading/records.ts'
import { amountText, moneyOrDash, stageText } from './coin-texts.ts'
import styles from './page.module.css'

/** The top of a coin's page: its name, its price and other figures. */
export function CoinHead({ market, rate }: { market: CoinMarket; rate: number }) {
  const { coin, stats, price, liquidity, marketCap, pool } = market
  // The keys are the labels on the page and also the React keys, so they must differ, and their
  // order here is the order shown. A figure that is undefined becomes a dash, while 0 is still
  // written as a number.
  const figures = {
    'Market cap': moneyOrDash(marketCap, rate),
    [liquidity.kind === 'pool' ? 'Liquidity' : 'In the pot']: moneyOrDash(liquidity.sats, rate),
    'Volume 24h': moneyOrDash(stats.volume24h, rate),
    'Trades 24h': (
      <>
        {groupDigits(stats.trades24h)} <span className="mf-up">{stats.buys24h}</span>/
        <span className="mf-dn">{stats.sells24h}</span>
      </>
    ),
    Holders: coin.holders === undefined ? '—' : groupDigits(coin.holders),
    Supply: amountText(coin.supply, market),
  }
  return (
    <div className={styles.intro}>
      <header className={styles.head}>
        <CoinMark src={coinPicture(coin)} letter={coin.symbol} size={48} />
        <div>
          <h2>{coin.name || coin.symbol}</h2>
          <span>${coin.symbol}</span> <Badge tone={pool?.open ? 'good' : undefined}>{stageText(market)}</Badge>
        </div>
        <p className={styles.price}>
          <b>{formatPriceSats(price, rate)}</b>
          <span className={changeClass(stats.change24h)}>{formatChangePct(stats.change24h)}</span>
        </p>
      </header>
      <dl className={styles.figures}>
        {Object.entries(figures).map(([name, figure]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{figure}</dd>
          </div>
        ))}
      </dl>
    </div>
  )
}
