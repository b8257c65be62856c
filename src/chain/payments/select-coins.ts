import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { estimateTxBytes, feeFor, inputCost } from './fee.ts'
import { outpointOf, spendable } from './spendable.ts'

/** The coins of one payment, in the order they are spent. */
export interface CoinSelection {
  readonly chosen: Coin[]
  readonly total: number
  readonly estimatedFee: number
}

export interface SelectionOptions {
  /** Satoshis to pay, without the fee. */
  readonly target?: number
  readonly feePerKb?: number
  /** Spends every coin that is worth its own fee, to one output. `target`, `oneOf` and `extraBytes` are ignored. */
  readonly sweep?: boolean
  /** Outpoints to leave alone, unless their coin is marked `standard`. */
  readonly protectedOutpoints?: ReadonlySet<string>
  /** Groups of outpoints; at least one coin of each group is spent. */
  readonly oneOf?: readonly ReadonlySet<string>[]
  /** The size in bytes of outputs besides the payment and its change. */
  readonly extraBytes?: number
}

const short = (message: string) => new Failure('short-of-coins', message)
const isUncompressed = (coin: Coin) => coin.compressed === false
/**
 * The largest size that a payment can have. A signature may take one byte more than usual. If there are many inputs,
 * their count takes two bytes more.
 */
const paymentBytes = (inputs: number, uncompressed: number) => estimateTxBytes(inputs, 2, uncompressed) + inputs + 2
/**
 * Sorts by amount, and coins of the same amount by outpoint. If a payment is made again, after a crash or by another
 * device, it takes the same coins, so the miners refuse the second payment.
 */
const bySize = (a: Coin, b: Coin) =>
  a.satoshis - b.satoshis || (a.txid === b.txid ? a.vout - b.vout : a.txid < b.txid ? -1 : 1)

function totalOf(coins: readonly Coin[]): { total: number; uncompressed: number } {
  let total = 0
  for (const coin of coins) total += coin.satoshis
  return { total, uncompressed: coins.filter(isUncompressed).length }
}

function largestAmong(coins: readonly Coin[], group: ReadonlySet<string>): Coin {
  const largest = coins
    .filter((coin) => group.has(outpointOf(coin)))
    .toSorted(bySize)
    .at(-1)
  if (!largest) throw short('The coins that could pay this now are in use. Try again in a minute.')
  return largest
}

/**
 * Takes the smallest coin that can pay alone, or else the largest ones together, unless `sweep` or `oneOf` asks for
 * others.
 */
export function selectCoins(coins: readonly Coin[], options: SelectionOptions): CoinSelection {
  const { target = 0, sweep, protectedOutpoints, oneOf = [], extraBytes = 0 } = options
  const feePerKb = options.feePerKb || undefined
  const candidates = spendable(coins, protectedOutpoints)
  if (candidates.length === 0) throw short('No spendable coins. Every output is either dust or holds an ordinal.')

  if (sweep) {
    // Leave out coins that cost more than they are worth. Anyone can send thousands of them, and the user would pay the
    // fee for them.
    const chosen = candidates.filter((coin) => coin.satoshis > inputCost(coin, feePerKb))
    const { total, uncompressed } = totalOf(chosen)
    const estimatedFee = feeFor(estimateTxBytes(chosen.length, 1, uncompressed), feePerKb)
    if (total <= estimatedFee) throw short('Balance is too small to cover the network fee.')
    return { chosen, total, estimatedFee }
  }

  const all = totalOf(candidates)
  const feeOf = (count: number, uncompressed: number) =>
    feeFor(paymentBytes(count, uncompressed) + extraBytes, feePerKb)
  const fixed = new Set(oneOf.map((group) => largestAmong(candidates, group)))
  const alone = (fixed.size > 0 ? [...fixed] : candidates)
    .toSorted(bySize)
    .find((coin) => fixed.size <= 1 && coin.satoshis >= target + feeOf(1, isUncompressed(coin) ? 1 : 0))
  if (alone) return { chosen: [alone], total: alone.satoshis, estimatedFee: feeOf(1, isUncompressed(alone) ? 1 : 0) }

  const chosen: Coin[] = []
  let total = 0
  let uncompressed = 0
  const largestFirst = candidates.toSorted((a, b) => bySize(b, a))
  for (const coin of new Set([...fixed, ...largestFirst])) {
    chosen.push(coin)
    total += coin.satoshis
    if (isUncompressed(coin)) uncompressed++
    const estimatedFee = feeOf(chosen.length, uncompressed)
    if (chosen.length >= fixed.size && total >= target + estimatedFee) return { chosen, total, estimatedFee }
  }
  const needed = target + feeOf(candidates.length, all.uncompressed)
  throw short(
    `Not enough spendable balance. You have ${all.total} satoshis available but need ${needed} including the fee.`,
  )
}
