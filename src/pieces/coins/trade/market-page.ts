// Reads from the reader's answers how a coin trades, and leaves out offers that are not valid.

import { Failure } from '#common/errors.ts'
import { jsonOf, pick } from '#common/json.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import { oneLine } from '#people/market/texts.ts'
import { readerFetch } from '#reader/reader.ts'

const TICKER_MAX = 32

export interface BookAsk {
  /** Where the offer comes from: "listing" if a person has put the coins up for sale. */
  via: string
  outpoint: string
  /** The offer's locking script, in hex. */
  script?: string
  /** Satoshis for one coin. */
  price: number
  /** How many coins are offered, in the token's smallest unit. */
  coins: string
  /** The price of all the offered coins together, in satoshis. */
  sats: number
  seller?: string | null
}

export interface CoinMarketPage {
  coin: { token: string; symbol: string; decimals?: number; launchTxid: string }
  /** How the coin trades now: "pool" or "ladder". Anything else means that it trades by listing. */
  route: string
  /** What the pool holds, in satoshis and in the coin's smallest unit. */
  pool?: { bsv: string; coins: string } | null
  ladder?: { sold: number } | null
  book?: { asks: BookAsk[] }
  /** Satoshis for one coin. */
  price?: number | null
}

/** One step of a launch's ladder. Its coins can only be bought all together. */
export interface LadderStep {
  outpoint: string
  amt: string
  price: number
  /** "open" while unsold. */
  kind: string
  script?: string
}

const isText = (value: unknown): value is string => typeof value === 'string'
const isWhole = (value: unknown): boolean => isText(value) && /^\d{1,30}$/.test(value)
const isSats = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) > 0

const isAsk = (value: unknown): value is BookAsk =>
  isText(pick(value, 'outpoint')) &&
  isWhole(String(pick(value, 'coins'))) &&
  isSats(pick(value, 'sats')) &&
  typeof pick(value, 'price') === 'number'

const isStep = (value: unknown): value is LadderStep =>
  isText(pick(value, 'outpoint')) && isWhole(String(pick(value, 'amt'))) && isSats(pick(value, 'price'))

/** Reads from an answer how a coin trades; null if the answer does not name this coin and its symbol. */
export function marketIn(answer: unknown, token: string): CoinMarketPage | null {
  const coin = pick(answer, 'coin')
  const pool = pick(answer, 'pool')
  // Don't take the prices of another coin for those of this one.
  if (pick(coin, 'token') !== token || !isText(pick(coin, 'symbol'))) return null
  const asks = pick(answer, 'book', 'asks')
  const price = pick(answer, 'price')
  const isPool = isWhole(String(pick(pool, 'bsv'))) && isWhole(String(pick(pool, 'coins')))
  return {
    coin: {
      token,
      // The coin's maker chose this text, and the app shows it next to prices. So keep it short, and on one line.
      symbol: oneLine(String(pick(coin, 'symbol')), TICKER_MAX),
      decimals: decimalsIn(pick(coin, 'decimals')),
      launchTxid: String(pick(coin, 'launchTxid') ?? ''),
    },
    route: String(pick(answer, 'route')),
    pool: isPool ? { bsv: String(pick(pool, 'bsv')), coins: String(pick(pool, 'coins')) } : null,
    ladder: { sold: Number(pick(answer, 'ladder', 'sold')) || 0 },
    book: { asks: Array.isArray(asks) ? asks.filter(isAsk).map((ask) => ({ ...ask, coins: String(ask.coins) })) : [] },
    price: typeof price === 'number' ? price : null,
  }
}

/**
 * The market page of one of the network's own coins; null for any other token, and if the reader answers with an error.
 */
export async function readMarketPage(token: string): Promise<CoinMarketPage | null> {
  const answer = await readerFetch(`/api/market/${encodeURIComponent(token)}`, { cache: 'no-store' })
  return answer.ok ? marketIn(await jsonOf(answer), token) : null
}

/** Reads the steps of a launch, with the locking scripts that a purchase needs. */
export async function readLadder(launchTxid: string): Promise<LadderStep[]> {
  const answer = await readerFetch(`/api/launch/${encodeURIComponent(launchTxid)}?scripts=1`, { cache: 'no-store' })
  const steps = answer.ok ? pick(await jsonOf(answer), 'steps') : null
  if (!Array.isArray(steps)) throw new Failure('busy', 'Its ladder could not be read just now.')
  return steps.filter(isStep).map((step) => ({ ...step, amt: String(step.amt) }))
}
