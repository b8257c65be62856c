// What a coin pool asks and pays. A trade never lowers the product of the two reserves (satoshis, coins), and the pool
// keeps a fee from what is put in.

const POOL_FEE_PER_MILLE = 23n
const KEPT = 1000n - POOL_FEE_PER_MILLE

/** What `n` coins cost in satoshis, fee included; −1 if the pool cannot sell them. */
export function poolBuyCost(bsv: bigint, coins: bigint, n: bigint): bigint {
  if (n < 1n || n >= coins) return -1n
  const left = KEPT * (coins - n)
  return (1000n * bsv * n + left - 1n) / left
}

/** What the pool pays for `n` coins, in satoshis. */
export const poolSellProceeds = (bsv: bigint, coins: bigint, n: bigint): bigint =>
  n < 1n ? 0n : (KEPT * bsv * n) / (1000n * coins + KEPT * n)

/** The most coins whose cost is within the budget. */
export function poolCoinsForSats(bsv: bigint, coins: bigint, budget: bigint): bigint {
  if (budget < 1n || coins < 2n) return 0n
  // poolBuyCost solved for n.
  const n = (KEPT * budget * coins) / (1000n * bsv + KEPT * budget)
  return n < coins ? n : coins - 1n
}
