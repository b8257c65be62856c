// Asks the reader for coins, their markets and their pools.
import { Failure } from '#common/errors.ts'
import { listOf, maybe, readAs, record } from '#common/shape.ts'
import { pictureUrlOf } from '#people/pictures/references.ts'
import { marketIn } from '#pieces/coins/trade/market-page.ts'
import { askReader, networkAnswerError, readerAnswer } from '#reader/answer.ts'
import {
  CoinHolder,
  type CoinMarket,
  LaunchView,
  MarketCoinRow,
  MarketDetails,
  PoolAddQuote,
  PoolView,
} from './records.ts'

const FRESH = { cache: 'no-store' } as const

/** The address of a coin's picture; null if the coin has none that can be shown. */
export const coinPicture = ({ icon }: { icon?: string }): string | null => pictureUrlOf(icon)

export const readMarkets = async (): Promise<MarketCoinRow[]> =>
  (await askReader('/api/markets', record({ coins: listOf(MarketCoinRow) }), FRESH)).coins

/**
 * Reads a coin's market, with candles as long as `frame` says. If `frame` is empty, the reader chooses their length.
 */
export async function readMarket(token: string, frame = ''): Promise<CoinMarket> {
  const answer = await readerAnswer(`/api/market/${token}${frame && `?tf=${encodeURIComponent(frame)}`}`, FRESH)
  if (!answer.ok || answer.body.error) throw networkAnswerError(answer)
  const trading = marketIn(answer.body, token)
  const details = readAs(MarketDetails, answer.body)
  if (!trading || !details)
    throw new Failure('busy', 'The network gave an answer that makes no sense. Try again later.')
  const { pool } = trading
  return {
    ...trading,
    ...details,
    coin: { ...details.coin, ...trading.coin },
    pool: pool && details.pool ? { ...details.pool, bsv: pool.bsv, coins: pool.coins } : null,
    book: trading.book ?? { asks: [] },
  }
}

export const readCoinHolders = async (token: string): Promise<CoinHolder[]> =>
  (await askReader(`/api/launch/${token}/holders`, record({ holders: listOf(CoinHolder) }), FRESH)).holders

export const readLaunch = (token: string): Promise<LaunchView> => askReader(`/api/launch/${token}`, LaunchView, FRESH)

/** A coin's pool, and the part of it that one address holds. */
export const readPool = (token: string, holder: string): Promise<PoolView> =>
  askReader(`/api/pool/${token}${holder && `?for=${holder}`}`, PoolView, FRESH)

/**
 * How many coins must be added along with some satoshis, or why that can't be done; null if the reader does not say.
 */
export const readAddQuote = async (token: string, sats: number): Promise<PoolAddQuote | null> =>
  (await askReader(`/api/pool/${token}?add=${sats}`, record({ addQuote: maybe(PoolAddQuote) }), FRESH)).addQuote ?? null
