/*
 * Checks the pool's quotes with fixed numbers, then with random reserves and budgets up to 10^15.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { poolBuyCost, poolCoinsForSats, poolSellProceeds } from './quotes.ts'

test('a pool of 1,000,000 satoshis and 1,000 coins quotes its prices', () => {
  // 10,000,000,000 / (977 × 990) is about 10,338.8. Costs round up and proceeds round down, both
  // in the pool's favour.
  expect(poolBuyCost(1_000_000n, 1000n, 10n)).toBe(10_339n)
  expect(poolSellProceeds(1_000_000n, 1000n, 10n)).toBe(9675n)
  expect(poolBuyCost(1_000_000n, 1000n, 1000n)).toBe(-1n)
  expect(poolCoinsForSats(1_000_000n, 1000n, 1000n)).toBe(0n)
})

test('a budget buys the most coins it can pay, and the pool never loses', () => {
  const amount = fc.bigInt(2n, 10n ** 15n)
  fc.assert(
    fc.property(amount, amount, amount, (bsv, coins, budget) => {
      const n = poolCoinsForSats(bsv, coins, budget)
      if (n > 0n) expect(poolBuyCost(bsv, coins, n)).toBeLessThanOrEqual(budget)
      // Buying every coin costs −1, so that case is left out.
      if (n + 1n < coins) expect(poolBuyCost(bsv, coins, n + 1n)).toBeGreaterThan(budget)
      // Here `budget` serves as a number of coins to sell.
      const paid = poolSellProceeds(bsv, coins, budget)
      expect((bsv - paid) * (coins + budget)).toBeGreaterThanOrEqual(bsv * coins)
    }),
  )
})
