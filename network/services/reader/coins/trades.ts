// Who bought and sold a coin, read off the ledger, and the candles that follow from that.
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { toHex } from '#common/bytes.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output, Tx } from '../../../ledger/records.ts'
import { carried } from '../../ordinals/carried.ts'
import { outpointOf } from '../../ordinals/rows.ts'
import { outputsOf, tokenHeldIn } from '../../ordinals/tokens.ts'
import { isSwap, poolStates } from './pool-book.ts'
import type { PotDesk } from './pot-desk.ts'

/**
 * Prices are per whole coin, while `coins` counts smallest units, so a reader has to divide by the
 * coin's `unit` before multiplying the two.
 */
export interface Trade {
  /** Unix seconds. */
  t: number
  side: 'buy' | 'sell'
  /** Satoshis for one whole coin. */
  price: number
  coins: string
  sats: number
  who: string
  txid: string
  via: 'ladder' | 'listing' | 'pool' | 'sellback'
}

interface Coin {
  token: string
  /** Smallest units in one whole coin. */
  unit: number
  /** Outpoints of its ladder. */
  ladder: ReadonlySet<string>
}

const secondsOf = ({ takenAt }: Tx): number => Math.floor(takenAt / 1000)

/** Who got the coins of a transaction. */
const takerOf = ({ outputs }: Tx, token: string): string =>
  outputs
    .filter((output) => tokenHeldIn(output)?.id === token && carried(output).price === null)
    .map((output) => carried(output).owner ?? '')
    .at(-1) ?? ''

/** The trade in which an offer was sold; null if it was not. */
function saleOf(output: Output, { token, unit, ladder }: Coin): Trade | null {
  const lock = decodeV2(output.script)
  const held = tokenHeldIn(output)
  const tx = output.spentBy?.tx
  // Being spent is not enough to count as sold. The spending transaction must also have an output
  // of exactly the asked price to the payout script, so an offer that its owner took back yields
  // null.
  const isPaid = tx?.outputs.some(
    ({ script, satoshis }) => satoshis === lock?.price && toHex(script) === lock.payoutScript,
  )
  if (!tx || !lock || !held || !isPaid) return null
  return {
    t: secondsOf(tx),
    side: 'buy',
    price: (lock.price * unit) / Number(held.amt),
    coins: String(held.amt),
    sats: lock.price,
    who: takerOf(tx, token),
    txid: tx.txid,
    via: ladder.has(outpointOf(output)) ? 'ladder' : 'listing',
  }
}

function swapsOf(ledger: Ledger, { token, unit }: Coin): Trade[] {
  const states = poolStates(ledger, token)
  // Dropping the first state shifts the index by one, so `states[at]` is the state just before
  // `after`. A pool with a single state therefore has no swaps.
  return states.slice(1).flatMap((after, at) => {
    const before = states[at]
    const tx = after.outputs[0]?.tx
    if (!before || !tx || !isSwap(tx)) return []
    // Satoshis that went into the pool mean that somebody bought. From 100,000 to 110,000 is a buy
    // of 10,000 sats, and the coins that left the pool in the same step set the price.
    const isBuy = after.bsv > before.bsv
    const sats = Math.abs(Number(after.bsv - before.bsv))
    const coins = Math.abs(Number(after.coins - before.coins))
    const price = coins > 0 ? (sats * unit) / coins : 0
    const who = isBuy ? takerOf(tx, token) : (carried(tx.outputs.at(-1) ?? ({} as Output)).owner ?? '')
    const side = isBuy ? 'buy' : 'sell'
    return [{ t: secondsOf(tx), side, price, coins: String(coins), sats, who, txid: tx.txid, via: 'pool' } as const]
  })
}

/** Newest first. */
export function tradesOf(ledger: Ledger, coin: Coin, { sales }: Pick<PotDesk, 'sales'>): Trade[] {
  // The desk's sales cover all coins, so those of other tokens are dropped, as are those whose
  // transaction the ledger does not have.
  const back = sales.flatMap(({ token, txid, coins, sats, who }): Trade[] => {
    const tx = ledger.tx(txid)
    const price = (sats * coin.unit) / Number(coins)
    return tx && token === coin.token
      ? [{ t: secondsOf(tx), side: 'sell', price, coins: String(coins), sats, who, txid, via: 'sellback' }]
      : []
  })
  const sold = outputsOf(ledger, coin.token).flatMap((output) => saleOf(output, coin) ?? [])
  // `candlesOf` relies on this order. Trades of the same second keep the order in which they are
  // joined here.
  return [...sold, ...back, ...swapsOf(ledger, coin)].sort((a, b) => b.t - a.t)
}

export const FRAMES: Readonly<Record<string, number>> = {
  '5m': 300,
  '15m': 900,
  '1h': 3600,
  '4h': 14_400,
  '1d': 86_400,
}

/**
 * The oldest candle first. Each one opens where the last one closed, and a time without trades has none. `trades` come
 * newest first.
 */
export function candlesOf(trades: readonly Trade[], seconds: number, unit: number) {
  // A Map keeps the order of insertion. Filling it from the oldest trade on makes the candles come
  // out oldest first without sorting.
  const byTime = new Map<number, Trade[]>()
  for (const trade of trades.toReversed()) {
    // With frames of 300 seconds, a trade at 1,000 falls into the candle that starts at 900.
    const start = Math.floor(trade.t / seconds) * seconds
    byTime.set(start, [...(byTime.get(start) ?? []), trade])
  }
  // The oldest trade has no close before it, so the first candle opens at that trade's own price.
  let close = trades.at(-1)?.price ?? 0
  return [...byTime].map(([t, rows]) => {
    // The last close takes part in high and low. After a close of 60, trades at 50 and 55 give
    // open 60, high 60, low 50 and close 55.
    const prices = [close, ...rows.map(({ price }) => price)]
    const open = close
    close = prices.at(-1) ?? close
    return {
      t,
      o: open,
      h: Math.max(...prices),
      l: Math.min(...prices),
      c: close,
      q: rows.reduce((sum, { sats }) => sum + sats, 0),
      v: rows.reduce((sum, { coins }) => sum + Number(coins) / unit, 0),
      n: rows.length,
    }
  })
}
