// What the reader says about coins. Amounts of a coin are whole numbers of its smallest unit, as text. Money is in
// satoshis. A price is for one whole coin, or for a whole step of a ladder. Changes, `share` and `part` are fractions.
// Times are Unix seconds.
import {
  as,
  count,
  either,
  flag,
  like,
  listOf,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
  unixTime,
  words,
  yes,
} from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'
import type { CoinMarketPage } from '#pieces/coins/trade/market-page.ts'

export const TOKEN_ID = /^[0-9a-f]{64}_\d+$/

const TokenId = like(TOKEN_ID)
const Amount = as(either(like(/^\d{1,40}$/), count), String)
const Name = as(text, (name) => plainLine(name, 1_000))

export const MarketCoinRow = record({
  token: TokenId,
  symbol: Name,
  name: or(Name, ''),
  icon: maybe(words),
  price: maybe(number),
  change24h: maybe(number),
  volume24h: or(number, 0),
  liquidity: or(number, 0),
  marketCap: maybe(number),
  holders: maybe(number),
  spark: listOf(number),
  status: or(oneOf('launching', 'graduated'), 'launching'),
  pool: or(flag, false),
  /** 1: the pool is opened by hand; 2: it opens by itself. */
  version: or(number, 1),
  curve: or(record({ sold: or(number, 0), steps: or(number, 0) }), { sold: 0, steps: 0 }),
  lastTradeAt: maybe(number),
})
export type MarketCoinRow = Read<typeof MarketCoinRow>

const PriceCandle = record({
  t: unixTime,
  o: number,
  h: number,
  l: number,
  c: number,
  /** `q`, `v` and `n` say what was traded while the candle lasted: satoshis, whole coins, and the number of trades. */
  q: or(number, 0),
  v: or(number, 0),
  n: or(number, 0),
})
export type PriceCandle = Read<typeof PriceCandle>

const CoinTrade = record({
  t: number,
  side: oneOf('buy', 'sell'),
  price: number,
  coins: Amount,
  sats: number,
  who: or(text, ''),
  txid: or(text, ''),
  via: or(text, ''),
})

const DayStats = record({
  change24h: maybe(number),
  volume24h: or(number, 0),
  trades24h: or(number, 0),
  buys24h: or(number, 0),
  sells24h: or(number, 0),
  high24h: maybe(number),
  low24h: maybe(number),
  /** The number of trades since the launch. */
  tradesAll: or(number, 0),
})
const NO_STATS: Read<typeof DayStats> = { volume24h: 0, trades24h: 0, buys24h: 0, sells24h: 0, tradesAll: 0 }

const Ladder = record({
  /** Whether every step has been sold. */
  graduated: or(flag, false),
  sold: or(number, 0),
  total: or(number, 0),
  next: maybe(record({ amt: Amount, price: number })),
})
const NO_LADDER: Read<typeof Ladder> = { graduated: false, sold: 0, total: 0 }

/** The details on a coin's market page. The type `CoinMarketPage` has the rest. */
export const MarketDetails = record({
  coin: record({
    name: or(Name, ''),
    icon: maybe(words),
    supply: or(Amount, '0'),
    holders: maybe(number),
    creator: or(text, ''),
    about: maybe(words),
    pot: or(record({ goesTo: or(text, '') }), { goesTo: '' }),
    /**
     * Whether the network keeps the coin's pot, the money that buyers have paid. Only then can the network open a pool
     * from the pot.
     */
    desk: or(flag, false),
  }),
  stats: or(DayStats, NO_STATS),
  marketCap: maybe(number),
  liquidity: or(record({ kind: or(text, ''), sats: or(number, 0) }), { kind: '', sats: 0 }),
  pool: maybe(record({ open: or(flag, false), address: maybe(words), lastTx: maybe(words) })),
  ladder: or(Ladder, NO_LADDER),
  trades: listOf(CoinTrade),
  candles: listOf(PriceCandle),
  frames: listOf(text),
  frame: or(text, ''),
})
type MarketDetails = Read<typeof MarketDetails>

/** One coin's market, as `readMarket` returns it. */
export interface CoinMarket extends CoinMarketPage, Omit<MarketDetails, 'coin' | 'pool' | 'ladder'> {
  coin: CoinMarketPage['coin'] & MarketDetails['coin']
  pool: { open: boolean; address?: string; lastTx?: string; bsv: string; coins: string } | null
  ladder: MarketDetails['ladder']
  book: NonNullable<CoinMarketPage['book']>
}

export const CoinHolder = record({ rank: number, addr: text, amount: Amount, share: or(number, 0) })
export type CoinHolder = Read<typeof CoinHolder>

const Holding = { shares: Amount, part: or(number, 0), bsv: or(as(Amount, Number), 0), coins: or(Amount, '0') }
const Seat = record({ as: oneOf('#1', '#2'), ...Holding })
export type PoolSeat = Read<typeof Seat>

export const PoolView = record({
  shares: record({ total: Amount, locked: Amount }),
  position: maybe(record({ ...Holding, seats: listOf(Seat) })),
})
export type PoolView = Read<typeof PoolView>

export const PoolAddQuote = either(record({ error: words }), record({ coins: Amount, shares: Amount }))
export type PoolAddQuote = Read<typeof PoolAddQuote>

export const LaunchView = record({
  ok: yes,
  txid: like(/^[0-9a-f]{64}$/),
  desk: or(flag, false),
  held: or(flag, false),
  graduated: or(flag, false),
  steps: listOf(
    record({
      v: number,
      amt: Amount,
      price: number,
      kind: text,
      relisted: or(flag, false),
      outpoint: or(text, ''),
    }),
  ),
})
export type LaunchView = Read<typeof LaunchView>
