// How the supply of a new coin is divided: into a ladder of steps with rising prices, and a part kept back for a pool,
// which trades the coin later.
import { invalid } from '#common/errors.ts'
import { amountOf } from '../../tokens/read-token.ts'

const LADDER_MAX_STEPS = 100

const SATS_PER_OUTPUT = 1_000

export interface LadderStep {
  amt: string
  /** Satoshis for the whole step. */
  price: number
}

export interface LadderOrder {
  supply: string | number | bigint
  steps?: number
  firstSats: number
  lastSats: number
}

/** The supply as a number; throws if no coin can have it. */
export function checkedSupply(supply: string | number | bigint): bigint {
  const amount = amountOf(supply)
  if (amount === null) throw invalid('The supply is a whole number from 1 up to 2^64 - 1.')
  return BigInt(amount)
}

/** The part that is kept back for a pool. */
export const heldOf = (supply: bigint): bigint => supply / 5n

/** The satoshis that the indexer is paid for the outputs of a ladder and for those of its first buyers. */
export const indexingSats = (steps: number): number => (2 * steps + 5) * SATS_PER_OUTPUT

/** What the indexer is paid in addition if a part of the supply is kept back for a pool. */
export const POOL_INDEXING_SATS = 2_000

/**
 * Steps of equal amounts; the last one also gets the remainder. Prices rise by about the same factor each time, and by
 * at least 1 satoshi.
 */
export function planLadder({ supply, steps = 20, firstSats, lastSats }: LadderOrder): LadderStep[] {
  const total = checkedSupply(supply)
  if (!Number.isInteger(steps) || steps < 2 || steps > LADDER_MAX_STEPS)
    throw invalid(`A ladder has 2 to ${LADDER_MAX_STEPS} steps.`)
  const count = BigInt(steps)
  if (total < count) throw invalid('The supply must be at least the number of steps.')
  const first = Math.floor(firstSats)
  const last = Math.floor(lastSats)
  if (!(first >= 1 && last > first && Number.isSafeInteger(last)))
    throw invalid('The last step must cost more than the first, and the first at least 1 sat.')

  const each = total / count
  let before = 0
  return Array.from({ length: steps }, (_, step) => {
    const price = Math.round(first * (last / first) ** (step / (steps - 1)))
    before = Math.max(price, before + 1)
    return { amt: String(step === steps - 1 ? total - each * (count - 1n) : each), price: before }
  })
}
