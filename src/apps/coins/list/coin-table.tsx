/*
 * Draws the list of coins as a table whose headings change the order. The table keeps no state and
 * does not sort: it shows `rows` as they come and uses `shown` to mark the current column. A press
 * on a heading passes a new `Shown` to `onShow`, and the parent has to answer with reordered rows.
 * A press on a row passes its token to `onOpen`.
 */
import { formatAge } from '#common/texts/ages.ts'
import { formatMoneyCompact, formatPriceSats } from '#common/texts/money.ts'
import { changeClass, formatChangePct, groupDigits } from '#common/texts/numbers.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Sparkline } from '../chart/sparkline.tsx'
import { coinPicture } from '../reading/markets.ts'
import type { MarketCoinRow } from '../reading/records.ts'
import { type Shown, type SortKey, sortedBy, stageOf } from './coin-list.ts'
import styles from './list.module.css'

interface CoinTableProps {
  rows: readonly MarketCoinRow[]
  rate: number
  shown: Shown
  onShow: (shown: Shown) => void
  onOpen: (token: string) => void
}

/**
 * Explains the version number when the pointer rests on it.
 */
const VERSIONS = { 1: 'Version 1: its pool is opened by hand', 2: 'Version 2: its pool opens by itself' }

export function CoinTable({ rows, rate, shown, onShow, onOpen }: CoinTableProps) {
  // Builds a heading that can be pressed. The arrow and `aria-sort` both follow `shown`, so what
  // is seen and what is read aloud agree. With volume falling, pressing Volume makes it rise,
  // while pressing Holders starts with the most holders.
  const sortable = (sort: SortKey, name: string, className?: string) => (
    <th className={className} aria-sort={shown.sort === sort ? (shown.rising ? 'ascending' : 'descending') : undefined}>
      <button type="button" onClick={() => onShow(sortedBy(shown, sort))}>
        {name}
        {shown.sort === sort && (shown.rising ? ' ↑' : ' ↓')}
      </button>
    </th>
  )
  // Rows are keyed by token and not by place, so React keeps a row with its coin when the order
  // changes.
  return (
    <table className={styles.coins}>
      <thead>
        <tr>
          <th className={styles.more}>#</th>
          <th>Coin</th>
          <th>Price</th>
          {sortable('change24h', '24h')}
          {sortable('volume24h', 'Volume', styles.more)}
          {sortable('liquidity', 'Liquidity', styles.more)}
          {sortable('marketCap', 'Market cap', styles.more)}
          {sortable('holders', 'Holders', styles.more)}
          <th className={styles.more}>Last day</th>
          <th>Stage</th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row, at) => (
          <CoinRow key={row.token} row={row} rate={rate} onOpen={onOpen} place={at + 1} />
        ))}
      </tbody>
    </table>
  )
}

interface CoinRowProps extends Pick<CoinTableProps, 'rate' | 'onOpen'> {
  row: MarketCoinRow
  /**
   * Counts from 1 in the current order, so a coin's number changes with the sorting and the
   * filter.
   */
  place: number
}

/**
 * A missing market cap or number of holders shows a dash, which keeps it apart from a real zero. A
 * missing 24-hour change counts as 0, so the small line is drawn as rising.
 */
function CoinRow({ row, place, rate, onOpen }: CoinRowProps) {
  const { token, symbol, name, price, change24h, volume24h, liquidity, marketCap, holders, version, lastTradeAt } = row
  const stage = stageOf(row)
  // The button inside has no handler of its own: its click bubbles up to the row. Giving it one
  // would call `onOpen` twice.
  return (
    <tr onClick={() => onOpen(token)}>
      <td className={styles.more}>{place}</td>
      <td>
        {/* Lets the keyboard open the coin; a click anywhere in the row does the same. */}
        <button type="button" className={styles.coin}>
          <CoinMark src={coinPicture(row)} letter={symbol} size={36} />
          <span>
            <b>${symbol}</b>
            <small>{name}</small>
          </span>
        </button>
      </td>
      <td className={styles.price}>{formatPriceSats(price, rate)}</td>
      <td className={changeClass(change24h)}>{formatChangePct(change24h)}</td>
      <td className={styles.more}>{formatMoneyCompact(volume24h, rate)}</td>
      <td className={styles.more}>{formatMoneyCompact(liquidity, rate)}</td>
      <td className={styles.more}>{marketCap === undefined ? '—' : formatMoneyCompact(marketCap, rate)}</td>
      <td className={styles.more}>{holders === undefined ? '—' : groupDigits(holders)}</td>
      <td className={styles.more}>
        <Sparkline closes={row.spark} up={(change24h ?? 0) >= 0} />
      </td>
      <td>
        <Badge tone={stage.tone}>{stage.text}</Badge>
        <small title={VERSIONS[version === 2 ? 2 : 1]}>
          v{version} {formatAge(lastTradeAt)}
        </small>
      </td>
    </tr>
  )
}
