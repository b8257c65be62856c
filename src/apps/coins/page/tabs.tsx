/*
 * Shows one coin's market record as four tabs and draws only the chosen one. The parent owns the
 * choice: a click goes up through `onTab` and comes back as `tab`. Trades, order book and origin
 * are drawn from the `market` passed in, while the holders are read separately once their tab is
 * mounted. The order book is the one tab that leads to an action, so `onBought` and `tell` pass
 * through it to the buy button. Amounts of coins go through `amountText` with the market, and
 * amounts of money are formatted with `rate`.
 */
import type { CSSProperties, ReactNode } from 'react'
import { isOwnListing } from '#chain/tokens/own-listings.ts'
import { explorerAddressUrl, explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { formatAge } from '#common/texts/ages.ts'
import { formatBsvOrUsd, formatPriceSats } from '#common/texts/money.ts'
import { abbreviateId } from '#common/texts/short-text.ts'
import type { BookAsk } from '#pieces/coins/trade/market-page.ts'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { usePerson } from '#ui/people/use-person.ts'
import { useRead } from '#ui/use-read.ts'
import type { News } from '#ui/use-work.ts'
import { readCoinHolders } from '../reading/markets.ts'
import type { CoinMarket } from '../reading/records.ts'
import { BuyListingButton } from './buy-listing.tsx'
import { amountText, askPart, goesToPool, routeText } from './coin-texts.ts'
import styles from './tabs.module.css'

/**
 * The cut is made after the list has been read, so it bounds the rows drawn and not the request.
 */
const HOLDERS_SHOWN = 50

interface TabProps {
  market: CoinMarket
  rate: number
}

/**
 * These names are the keys of both `shown` and the options in `CoinTabs`. A new name needs an
 * entry in both; the `Record` type makes the compiler insist on it for `shown`.
 */
export type CoinTab = 'trades' | 'book' | 'holders' | 'about'

interface CoinTabsProps extends TabProps {
  tab: CoinTab
  onTab: (tab: CoinTab) => void
  onBought: () => void
  tell: (news: News) => void
}

/** The coin's trades, its order book, its holders, and where it comes from. */
export function CoinTabs({ market, rate, tab, onTab, onBought, tell }: CoinTabsProps) {
  // Functions, so that just the chosen tab's element is built and mounted. The holders are
  // therefore not read while another tab is open, and a tab that is left loses its local state.
  const shown: Readonly<Record<CoinTab, () => ReactNode>> = {
    trades: () => <Trades market={market} rate={rate} />,
    book: () => <OrderBook market={market} rate={rate} onBought={onBought} tell={tell} />,
    holders: () => <Holders market={market} />,
    about: () => <About market={market} rate={rate} />,
  }
  // The count for trades comes from the coin's stats and not from the rows at hand, so it may
  // differ from the number of rows listed. The count for the order book is the length of the list
  // that tab draws.
  const numbered = (name: string, count: number) => (
    <>
      {name} <small>({count})</small>
    </>
  )
  return (
    <section aria-label="More of this coin" className={styles.tabs}>
      <Tabs
        small
        label="More of this coin"
        options={{
          trades: numbered('Trades', market.stats.tradesAll),
          book: numbered('Order book', market.book.asks.length),
          holders: 'Holders',
          about: 'About',
        }}
        value={tab}
        onChange={onTab}
      />
      {shown[tab]()}
    </section>
  )
}

/** A table that scrolls sideways if it is too wide. */
const Table = ({
  heads,
  className,
  children,
}: {
  /**
   * Headings are matched to cells by position alone: the rows passed as `children` must have as
   * many cells as there are heads, in the same order.
   */
  heads: readonly ReactNode[]
  className?: string
  children: ReactNode
}) => (
  <div className={styles.scroller}>
    <table className={[styles.table, className].filter(Boolean).join(' ')}>
      <thead>
        <tr>
          {heads.map((head, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the columns stay where they are.
            <th key={at}>{head}</th>
          ))}
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  </div>
)

/** The name of the person behind an address, if the network knows one; else the address, shortened. */
const Called = ({ address }: { address: string }) => usePerson(address)?.name ?? abbreviateId(address)

/**
 * The test for an empty address comes first because two empty strings are equal: without it, a row
 * with no address would get the badge on a coin whose creator is empty too.
 */
const Who = ({ address, market }: { address: string; market: CoinMarket }) => (
  <>
    <Called address={address} />{' '}
    {address !== '' && address === market.coin.creator && (
      <span title="The wallet that made this coin">
        <Badge>maker</Badge>
      </span>
    )}
  </>
)

const Link = ({ to, children }: { to: string; children: ReactNode }) => (
  <a
    href={to}
    target="_blank"
    rel="noreferrer"
    onClick={(event) => {
      // Stops the browser from following `href` itself; otherwise a click would open the page a
      // second time beside `openExternalUrl`. The `href` stays so that the element is still a real
      // link for the keyboard and for copying.
      event.preventDefault()
      openExternalUrl(to)
    }}
  >
    {children} ↗
  </a>
)

/**
 * Rows keep the order of `market.trades`. A side other than 'buy' is shown as a sale, and a trade
 * without a `txid` shows its route as plain text, because there is no transaction to link to.
 */
function Trades({ market, rate }: TabProps) {
  if (market.trades.length === 0) return <p>No trades yet.</p>
  return (
    <Table heads={['Time', 'Type', 'Price', `$${market.coin.symbol}`, 'Total', 'Who', 'Via']}>
      {market.trades.map(({ t, side, price, coins, sats, who, txid, via }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one transaction may buy several steps.
        <tr key={`${txid} ${at}`}>
          <td>{formatAge(t)}</td>
          <td className={side === 'buy' ? 'mf-up' : 'mf-dn'}>{side === 'buy' ? 'Buy' : 'Sell'}</td>
          <td>{formatPriceSats(price, rate)}</td>
          <td>{amountText(coins, market)}</td>
          <td>{formatBsvOrUsd(sats, rate)}</td>
          <td>
            <Who address={who} market={market} />
          </td>
          <td>{txid ? <Link to={explorerTxUrl(txid)}>{routeText(via)}</Link> : routeText(via)}</td>
        </tr>
      ))}
    </Table>
  )
}

/**
 * The first match wins. The user's own listing reads 'you' even though it may carry a seller's
 * address, and an ask from the ladder is named as such before its seller is looked at.
 */
function fromText(ask: BookAsk): string {
  if (isOwnListing(ask)) return 'you'
  if (ask.via === 'ladder') return 'the ladder'
  return ask.seller ? abbreviateId(ask.seller) : 'a listing'
}

function OrderBook({ market, rate, onBought, tell }: TabProps & Pick<CoinTabsProps, 'onBought' | 'tell'>) {
  const { asks } = market.book
  const { symbol } = market.coin
  if (asks.length === 0)
    return <p>Nobody is selling ${symbol} at a price of their own right now. List yours from the swap, under Limit.</p>
  const buyHead = <span className="unseen">Buy</span>
  // The `--part` style hands the row's percentage from `askPart`, worked out against the whole
  // list, to the stylesheet. A buy button needs three things: the ask is a listing, it has the
  // script that the button is given, and it isn't the user's own.
  return (
    <Table className={styles.book} heads={['Price', `$${symbol}`, 'Total', 'From', buyHead]}>
      {asks.map((ask) => (
        <tr key={ask.outpoint} style={{ '--part': `${askPart(ask.sats, asks)}%` } as CSSProperties}>
          <td className="mf-dn">{formatPriceSats(ask.price, rate)}</td>
          <td>{amountText(ask.coins, market)}</td>
          <td>{formatBsvOrUsd(ask.sats, rate)}</td>
          <td>{fromText(ask)}</td>
          <td>
            {ask.via === 'listing' && ask.script && !isOwnListing(ask) && (
              <BuyListingButton
                market={market}
                rate={rate}
                ask={ask}
                onBought={onBought}
                tell={tell}
                script={ask.script}
              />
            )}
          </td>
        </tr>
      ))}
    </Table>
  )
}

function Holders({ market }: { market: CoinMarket }) {
  const { token, symbol } = market.coin
  // A failed read becomes an empty list, so it ends in the same text as a coin without holders.
  const holders = useRead(token, (asked) => readCoinHolders(asked).catch(() => []))
  // No data means that the answer is not there yet, while an empty list is an answer. This test
  // must come first, as the next one reads `length`.
  if (!holders.data) return <p>Reading its holders…</p>
  if (holders.data.length === 0) return <p>No holders yet.</p>
  // `share` is a fraction of 1. The bar is kept between 2% and 100% wide so that a tiny holder
  // still shows, but the text gives the real figure: 0.004 draws a bar of 2% and says 0.4%, and
  // 0.25 gives 25% in both.
  return (
    <Table heads={['#', 'Holder', `$${symbol}`, 'Share']}>
      {holders.data.slice(0, HOLDERS_SHOWN).map(({ rank, addr, amount, share }) => (
        <tr key={addr}>
          <td>{rank}</td>
          <td>
            <Who address={addr} market={market} />
          </td>
          <td>{amountText(amount, market)}</td>
          <td>
            <span className={styles.share} aria-hidden="true">
              <i style={{ width: `${Math.min(100, Math.max(2, share * 100))}%` }} />
            </span>
            <span className={styles.percent}>{(share * 100).toFixed(1)}%</span>
          </td>
        </tr>
      ))}
    </Table>
  )
}

/**
 * `goesToPool` is asked first, so `graduated` only tells apart the coins whose pool does not come
 * from their ladder.
 */
function originText(market: CoinMarket): string {
  if (goesToPool(market))
    return 'A fifth of its coins was held back for its pool: when every step of its ladder sells, the pot and those coins become the pool it trades against, and none of the pot goes to its maker.'
  return market.ladder.graduated
    ? 'It sold every step of its ladder before pools began, so it trades by listing.'
    : 'Every step of its ladder pays into a locked pot.'
}

function About({ market, rate }: TabProps) {
  const { coin, pool } = market
  // The pool is described only while it is open. Its address is the preferred link, and its last
  // transaction stands in when there is no address; with neither, the sentence goes on without a
  // link.
  return (
    <div className={styles.about}>
      {coin.about && <p>{coin.about}</p>}
      <p>
        Made by <Called address={coin.creator} />. {originText(market)}
      </p>
      {pool?.open && (
        <p>
          Its pool
          {pool.address ? (
            <>
              : <Link to={explorerAddressUrl(pool.address)}>{abbreviateId(pool.address)}</Link>
            </>
          ) : (
            pool.lastTx && (
              <>
                : <Link to={explorerTxUrl(pool.lastTx)}>{pool.lastTx.slice(0, 8)}…</Link>
              </>
            )
          )}
          , {formatBsvOrUsd(Number(pool.bsv), rate)} and {amountText(pool.coins, market)} ${coin.symbol}. Every swap
          pays 2.3%: 0.3% stays in the pool, and 1% each goes to #1 and #2.
        </p>
      )}
      <p>
        Token <code>{coin.token}</code>
      </p>
    </div>
  )
}
