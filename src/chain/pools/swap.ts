// Buys coins from a pool, or sells coins to it.
import { type Failure, refused } from '#common/errors.ts'
import type { PoolSwap } from '#common/types/facade-assets.ts'
import { wholeNumber } from '../indexer/rows.ts'
import { checkReal } from '../tokens/check-real.ts'
import { identityAddressOf, planPayment } from '../tokens/held-tokens.ts'
import { payOnce } from '../tokens/pay-once.ts'
import { asInputs, tokenChange, tokensHome } from '../tokens/pay-tokens.ts'
import type { TokenWallet } from '../wallet.ts'
import { indexingOutput, payTo, poolOutputs } from './pool-outputs.ts'
import { poolBuyCost, poolCoinsForSats, poolSellProceeds } from './quotes.ts'
import { type PoolPlace, poolPlace, readOpenPool } from './read-pool.ts'

type SwapOrder = PoolPlace & PoolSwap

interface Swapped {
  txid: string
  side: PoolSwap['side']
  coins: string
  sats: number
}

const moved = (): Failure => refused('The price moved since you looked. Check the new price and try again.')

/**
 * Rounds down to whole satoshis; a missing, zero or negative amount becomes 0n. 12.9 gives 12n.
 */
const whole = (sats: number | undefined): bigint => BigInt(Math.max(0, Math.floor(sats || 0)))

/** Swaps at the current price. If the price has moved beyond the order's limit, throws and swaps nothing. */
export async function poolSwapFor(wallet: TokenWallet, order: SwapOrder): Promise<Swapped> {
  const { token, side, coins: named, spendSats } = order
  // The pool is read and priced inside the plan, so this happens when `payOnce` calls it, not
  // before.
  const plan = () => (side === 'buy' ? buy : sell)(wallet, order)
  const { coins, sats, payment } = await payOnce(wallet, { token, side, named, spendSats }, plan)
  return { txid: payment.txid, side: order.side, coins: String(coins), sats: Number(sats) }
}

async function buy(wallet: TokenWallet, order: SwapOrder) {
  const place = poolPlace(order)
  const pool = await readOpenPool(wallet, place)
  // A named number of coins wins over `spendSats`. If it can't be read as a whole number it
  // becomes 0n, which the next check refuses.
  const coins = order.coins
    ? (wholeNumber(order.coins) ?? 0n)
    : poolCoinsForSats(pool.bsv, pool.coins, whole(order.spendSats))
  if (coins < 1n) throw refused('That is not enough to buy a single coin from the pool.')
  if (order.minCoins !== undefined && coins < (wholeNumber(order.minCoins) ?? 0n)) throw moved()
  // A negative cost is how the quote says that the pool can't sell this many, so this has to be
  // checked before the cost is compared with the limit or added to the pool.
  const sats = poolBuyCost(pool.bsv, pool.coins, coins)
  if (sats < 0n) throw refused('The pool can sell from 1 coin up to one less than it holds.')
  // A cost equal to the limit still passes.
  if (order.maxSats !== undefined && sats > whole(order.maxSats)) throw moved()
  await checkReal(place.token, pool.coinOutputs)
  // The satoshis paid are added to the pool's new reserves and the coins bought are taken off. The
  // same `coins` goes to the wallet, so both outputs have to change together.
  const outputs = [
    ...poolOutputs(place.token, pool.lock, { bsv: pool.bsv + sats, coins: pool.coins - coins }),
    tokensHome(wallet, place.token, String(coins)),
    indexingOutput(pool.fundAddress, 2),
  ]
  return { coins, sats, outputs, inputs: pool.inputs }
}

async function sell(wallet: TokenWallet, order: SwapOrder) {
  const place = poolPlace(order)
  const pool = await readOpenPool(wallet, place)
  const coins = wholeNumber(order.coins) ?? 0n
  if (coins < 1n) throw refused('Say how many coins to sell.')
  // Priced from the reserves before the swap. A result under 1 is refused here, since the seller's
  // output below needs at least one satoshi.
  const sats = poolSellProceeds(pool.bsv, pool.coins, coins)
  if (sats < 1n) throw refused('That few coins are worth less than a satoshi in the pool.')
  if (order.minSats !== undefined && sats < whole(order.minSats)) throw moved()
  // Tokens are picked after the price checks, so a refused order doesn't get this far.
  const { use, change } = await planPayment(wallet, { id: place.token, amt: String(coins) })
  const back = tokenChange(wallet, place.token, change)
  // The mirror image of a buy: the pool gives up satoshis and takes in coins. `back` holds the
  // seller's token change, and the number passed to `indexingOutput` grows with its length.
  const outputs = [
    ...poolOutputs(place.token, pool.lock, { bsv: pool.bsv - sats, coins: pool.coins + coins }),
    ...back,
    payTo(identityAddressOf(wallet), Number(sats)),
    indexingOutput(pool.fundAddress, 1 + back.length),
  ]
  return { coins, sats, outputs, inputs: [...pool.inputs, ...asInputs(use)] }
}
