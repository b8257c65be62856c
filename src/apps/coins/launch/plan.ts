// Plans how a new coin is sold. Four fifths of the supply go on a ladder: steps at rising prices. The rest is kept for
// the coin's pool.
import { indexingSats, type LadderStep, POOL_INDEXING_SATS, planLadder } from '#chain/markets/launch/ladder.ts'
import { MIN_VIABLE_FEE_PER_KB } from '#common/settings.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import { groupWhole } from '#common/texts/numbers.ts'

const LADDER_GOAL_USD = 100
const LADDER_GOAL_MIN_SATS = 4_000_000
/** The price of the last step, as a multiple of the first step's price. */
const RISE = 10
const TRIES = 64
const PAYMENT_FEES_SATS = 1_500
/** The size of one output of the ladder, with its lock. */
const STEP_BYTES = 770

/**
 * The least that all steps of a ladder must cost together, in satoshis. Otherwise, somebody could buy up a new coin for
 * pocket change.
 */
export const ladderGoal = (rate: number): number => Math.max(Math.round(LADDER_GOAL_USD * rate), LADDER_GOAL_MIN_SATS)

export interface LadderPlan {
  firstSats: number
  lastSats: number
  plan: LadderStep[]
  /** What all steps cost together. */
  total: number
}

const sumOf = (steps: readonly LadderStep[]): number => steps.reduce((sum, { price }) => sum + price, 0)

function ladderFrom(amount: string, steps: number, firstSats: number): LadderPlan | null {
  const lastSats = firstSats * RISE
  try {
    const plan = planLadder({ supply: amount, steps, firstSats, lastSats })
    return { firstSats, lastSats, plan, total: sumOf(plan) }
  } catch {
    // Don't show an error: while the form is being filled in, there may be no valid ladder yet.
    return null
  }
}

/**
 * Returns a ladder whose steps together cost `goal` satoshis or a little more; null if no ladder is possible with this
 * amount and number of steps.
 */
export function ladderForGoal(amount: string, steps: number, goal: number): LadderPlan | null {
  if (!(Number.isInteger(steps) && steps >= 2 && steps <= 100)) return null
  const ratios = Array.from({ length: steps }, (_, step) => RISE ** (step / (steps - 1)))
  const weight = ratios.reduce((sum, ratio) => sum + ratio, 0)
  let ladder = ladderFrom(amount, steps, Math.max(1, Math.floor(goal / weight)))
  for (let tries = 0; ladder && ladder.total < goal && tries < TRIES; tries++)
    ladder = ladderFrom(amount, steps, ladder.firstSats + Math.max(1, Math.ceil((goal - ladder.total) / weight)))
  return ladder
}

/** How much of a coin's supply goes on the ladder: four fifths. */
export const ladderAmount = (supply: string): string => String(BigInt(supply) - BigInt(supply) / 5n)

/**
 * Estimates what a launch costs, and how much of that the token index gets. A large picture can cost more than all the
 * rest.
 */
export function launchCost(steps: number, pictureBytes: number): { sats: number; indexing: number } {
  const indexing = indexingSats(steps) + POOL_INDEXING_SATS
  const sizeSats = Math.round(((pictureBytes + steps * STEP_BYTES) / 1000) * MIN_VIABLE_FEE_PER_KB)
  return { sats: indexing + PAYMENT_FEES_SATS + sizeSats, indexing }
}

/** Writes an amount in dollars, or in BSV while the rate is unknown. */
export function launchMoneyText(sats: number, rate: number): string {
  if (!rate) return `${bsvDecimalText(sats)} BSV`
  const usd = sats / rate
  if (usd >= 1000) return `$${groupWhole(Math.round(usd))}`
  if (usd >= 1) return `$${usd.toFixed(2)}`
  if (usd >= 0.01) return `$${usd.toFixed(3)}`
  return usd > 0 ? `$${Number(usd.toPrecision(2))}` : '$0'
}

/** Like `launchMoneyText`, with the amount in BSV added: "$0.012 (0.000465 BSV)". */
export const launchPriceText = (sats: number, rate: number): string =>
  rate ? `${launchMoneyText(sats, rate)} (${bsvDecimalText(sats)} BSV)` : launchMoneyText(sats, rate)
