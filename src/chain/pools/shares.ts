// What shares of a pool cost and bring, and which steps of a launch can fill its pool. Amounts are whole numbers.
import { Failure } from '#common/errors.ts'

/** What lies in a pool: satoshis (`bsv`) and coins. */
export interface Reserves {
  readonly bsv: bigint
  readonly coins: bigint
}

/** The coins that have to go in along with the satoshis, rounded up. */
export const coinsToAdd = ({ bsv, coins }: Reserves, sats: bigint): bigint => (coins * sats + bsv - 1n) / bsv

/**
 * The shares that an addition earns. If the satoshis and the coins did not grow by the same percentage, the smaller
 * increase counts.
 */
export function sharesForAdd(total: bigint, before: Reserves, after: Reserves): bigint {
  if (total < 1n || before.bsv < 1n || before.coins < 1n) return 0n
  if (after.bsv < before.bsv || after.coins < before.coins) return 0n
  const byBsv = (total * (after.bsv - before.bsv)) / before.bsv
  const byCoins = (total * (after.coins - before.coins)) / before.coins
  if (byBsv > byCoins) return byCoins
  return byBsv
}

/** What shares bring when they are taken out, rounded down. */
export function removeGives(total: bigint, { bsv, coins }: Reserves, shares: bigint): Reserves {
  if (shares < 1n || shares > total) throw new Failure('invalid', 'Take out between one share and all of them.')
  return { bsv: (bsv * shares) / total, coins: (coins * shares) / total }
}

export interface LaunchStep {
  /** The index of the step's output in the transaction that offers all steps. */
  readonly v: number
  readonly amt: string
  readonly price: number
  /** "open" while the step is for sale. */
  readonly kind: string
  readonly relisted?: boolean
  readonly outpoint: string
}

/**
 * The most expensive unsold steps that together hold at least a fifth of `total`; null if too little is left. Steps
 * that were listed again don't count.
 */
export function stepsToHold(steps: readonly LaunchStep[], total: bigint): { steps: LaunchStep[]; amt: bigint } | null {
  const wanted = total / 5n
  const dearest = steps
    .filter(({ kind, relisted }) => kind === 'open' && !relisted)
    .sort((a, b) => b.price - a.price || b.v - a.v)
  const taken: LaunchStep[] = []
  let amt = 0n
  for (const step of dearest) {
    if (amt >= wanted) break
    taken.push(step)
    amt += BigInt(step.amt)
  }
  return wanted > 0n && amt >= wanted ? { steps: taken, amt } : null
}
