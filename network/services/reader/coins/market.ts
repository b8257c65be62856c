// How each launched coin trades now, as its market page and the list of all coins tell it.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { addressOfHash } from '../../../ledger/address.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import { carried } from '../../ordinals/carried.ts'
import { outpointOf, tokenFacts } from '../../ordinals/rows.ts'
import { deployOf, outputsOf, tokenHeldIn } from '../../ordinals/tokens.ts'
import { holdersOf, supplyOf } from './holders.ts'
import { assertions, launchOf } from './launches.ts'
import { poolOf } from './pool-book.ts'
import type { PotDesk } from './pot-desk.ts'
import { candlesOf, FRAMES, type Trade, tradesOf } from './trades.ts'

/**
 * Works out prices, daily figures, order book and candles of a coin from the ledger, anew on each
 * call. marketOf gathers the launch, the pool, the asks and the trades of one token and derives
 * the rest from them; marketsOf runs it for each token on record and keeps a short row of the
 * result. The trades are taken to be newest first throughout: the last price, the daily change and
 * the time of the last trade depend on that order.
 */
const DAY = 86_400
const DEFAULT_FRAME = '1h'
const SPARK_MAX = 24

/** What is for sale, cheapest coin first: steps of the ladder, and what people list. */
function asksOf(ledger: Ledger, token: string, unit: number, ladder: ReadonlySet<string>) {
  // An output is an ask while it is unspent, carries a price and holds this token; a sale spends
  // it, which takes it out of the book.
  const asks = outputsOf(ledger, token).flatMap((output) => {
    const { price: sats, owner } = carried(output)
    const held = tokenHeldIn(output)
    if (output.spentBy || sats === null || !held) return []
    const outpoint = outpointOf(output)
    const via = ladder.has(outpoint) ? 'ladder' : 'listing'
    const script = toHex(output.script)
    const coins = String(held.amt)
    // The price is for one whole coin, while the amount is in smallest units: 2,000 sats for
    // 4,000,000 units with 6 decimals gives 2,000 × 1,000,000 / 4,000,000 = 500.
    return [{ via, outpoint, script, price: (sats * unit) / Number(coins), coins, sats, seller: owner }]
  })
  return asks.sort((a, b) => a.price - b.price)
}

function dayOf(trades: readonly Trade[]) {
  const since = unixNow() - DAY
  const today = trades.filter(({ t }) => t >= since)
  const prices = today.map(({ price }) => price)
  // The day is measured against the last trade before it began, or against its own oldest trade if
  // there is none. From 100 to 120 gives 120 / 100 - 1 = 0.2; a single first trade gives 0.
  // Without a trade today the change, high and low are left out.
  const before = trades.find(({ t }) => t < since) ?? today.at(-1)
  const [last] = today
  const buys = today.filter(({ side }) => side === 'buy').length
  return {
    ...(last && before && { change24h: last.price / before.price - 1 }),
    volume24h: today.reduce((sum, { sats }) => sum + sats, 0),
    trades24h: today.length,
    buys24h: buys,
    sells24h: today.length - buys,
    ...(last && { high24h: Math.max(...prices), low24h: Math.min(...prices) }),
    tradesAll: trades.length,
  }
}

interface Asked {
  /** How much time each candle covers, such as "1h". */
  frame?: string | null
  /**
   * Without a desk nothing counts as bought back, so the pot is shown with all that its sold steps
   * brought in.
   */
  desk?: Pick<PotDesk, 'sales'>
}

/** The market page of a coin that was launched or has a pool; null for any other token. */
export function marketOf(ledger: Ledger, token: string, { frame, desk = { sales: [] } }: Asked = {}) {
  const launch = launchOf(ledger, token)
  const pool = poolOf(ledger, token)
  const deploy = deployOf(ledger, token)
  if (!deploy || (!launch && !pool)) return null
  const { sym, dec, icon } = tokenFacts(ledger, token)
  const unit = 10 ** dec
  const steps = launch?.steps ?? []
  // The outpoints of the steps tell the ladder's own offers from people's listings, both in the
  // book and in the trades.
  const ladder = new Set(steps.map(({ outpoint }) => outpoint))
  const asks = asksOf(ledger, token, unit, ladder)
  const trades = tradesOf(ledger, { token, unit, ladder }, desk)
  // A pool sets the price by its reserves, whatever was traded last. Without one the latest trade
  // counts, then the cheapest ask; if there is neither, price and market cap are left out of the
  // answer.
  const price = pool ? (Number(pool.bsv) * unit) / Number(pool.coins) : (trades[0]?.price ?? asks[0]?.price)
  const supply = supplyOf(ledger, token)
  const sold = steps.filter(({ kind }) => kind === 'sold')
  const open = steps.filter(({ kind }) => kind === 'open')
  const next = open.toSorted((a, b) => a.price - b.price)[0]
  const paidBack = desk.sales.filter((sale) => sale.token === token).reduce((sum, { sats }) => sum + sats, 0)
  // The launch knows nothing of the desk's sales, so they are taken off here. Twelve steps sold at
  // 1,000 sats with 980 paid back leave 12,000 - 980 = 11,020.
  const inPot = sold.reduce((sum, step) => sum + step.price, 0) - paidBack
  const [lock] = pool?.outputs ?? []
  const shown = frame && frame in FRAMES ? frame : DEFAULT_FRAME
  return {
    coin: {
      token,
      symbol: sym,
      name: launch?.name ?? sym,
      decimals: dec,
      supply: String(supply),
      ...(icon && { icon }),
      holders: holdersOf(ledger, token).length,
      creator: launch?.creator ?? carried(deploy).owner,
      ...(launch?.about !== undefined && { about: launch.about }),
      ...(launch?.held && { pot: { goesTo: 'pool' } }),
      desk: launch?.desk ?? false,
      launchTxid: launch?.txid ?? '',
    },
    stats: dayOf(trades),
    ...(price !== undefined && { price, marketCap: Math.round((price * Number(supply)) / unit) }),
    liquidity: pool ? { kind: 'pool', sats: Number(pool.bsv) } : { kind: 'pot', sats: inPot },
    route: pool ? 'pool' : open.length > 0 ? 'ladder' : 'listing',
    ...(pool && {
      pool: {
        open: true,
        bsv: String(pool.bsv),
        coins: String(pool.coins),
        lastTx: lock?.tx.txid,
        // The lock pays a plain address, whose hash comes after three bytes.
        address: lock && addressOfHash(toHex(lock.script.subarray(3, 23)), 'main'),
      },
    }),
    ladder: {
      graduated: launch?.graduated ?? true,
      sold: sold.length,
      total: steps.length,
      ...(next && { next: { amt: next.amt, price: next.price } }),
    },
    book: { asks },
    trades,
    candles: candlesOf(trades, FRAMES[shown] ?? DAY, unit),
    frames: Object.keys(FRAMES),
    frame: shown,
  }
}

/** Every coin of the market, the newest launch first. */
export function marketsOf(ledger: Ledger, desk: Pick<PotDesk, 'sales'>) {
  const tokens = [...assertions(ledger, 'launch'), ...assertions(ledger, 'pool')].map(({ record }) =>
    String((record.payload as { token?: unknown } | undefined)?.token),
  )
  // Pool records stand behind the launches, so once reversed they lead, followed by the launches
  // from the last to the first. The set keeps the first place of a token that has both records, so
  // it is listed once.
  return [...new Set(tokens.reverse())].flatMap((token) => {
    const market = marketOf(ledger, token, { desk })
    if (!market) return []
    const { coin, stats, ladder, liquidity, price, marketCap, trades } = market
    const { change24h, volume24h } = stats
    return [
      {
        token,
        symbol: coin.symbol,
        name: coin.name,
        icon: coin.icon,
        holders: coin.holders,
        price,
        change24h,
        volume24h,
        liquidity: liquidity.sats,
        marketCap,
        pool: Boolean(market.pool),
        spark: trades
          .slice(0, SPARK_MAX)
          .map((trade) => trade.price)
          .reverse(),
        status: ladder.graduated ? 'graduated' : 'launching',
        version: coin.pot ? 2 : 1,
        curve: { sold: ladder.sold, steps: ladder.total },
        lastTradeAt: trades[0]?.t,
      },
    ]
  })
}
