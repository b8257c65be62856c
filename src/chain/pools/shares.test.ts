/*
 * Checks the share arithmetic of a pool and the choice of launch steps with small numbers.
 */
import { expect, test } from 'vitest'
import { coinsToAdd, type LaunchStep, removeGives, sharesForAdd, stepsToHold } from './shares.ts'

test('an addition to a pool earns shares by the side that grows less', () => {
  const pool = { bsv: 3_000n, coins: 7n }
  const coins = coinsToAdd(pool, 1_000n)
  // Coins round up: (7 * 1000 + 2999) / 3000 gives 3. The satoshis would earn 100 * 1000 / 3000 =
  // 33 shares and the coins 100 * 3 / 7 = 42, so 33 counts.
  expect([coins, sharesForAdd(100n, pool, { bsv: 4_000n, coins: 7n + coins })]).toEqual([3n, 33n])
  expect(sharesForAdd(0n, pool, { bsv: 4_000n, coins: 10n })).toBe(0n)
  expect(sharesForAdd(100n, pool, { bsv: 4_000n, coins: 6n })).toBe(0n)
})

test('shares of a pool bring back their part of its satoshis and its coins', () => {
  const million = 1_000_000n
  const pool = { bsv: million, coins: million }
  expect(removeGives(million, pool, 250_000n)).toEqual({ bsv: 250_000n, coins: 250_000n })
  for (const shares of [0n, million + 1n]) expect(() => removeGives(million, pool, shares)).toThrow('Take out between')
})

const step = (v: number, amt: number, price: number, part: Partial<LaunchStep> = {}): LaunchStep => ({
  v,
  amt: String(amt),
  price,
  kind: 'open',
  outpoint: `${v}`,
  ...part,
})

test('the dearest unsold steps are held back, up to a fifth of the coins', () => {
  const steps = [
    step(0, 10, 1, { kind: 'sold' }),
    step(1, 4, 5),
    step(2, 3, 7),
    step(3, 3, 7),
    step(4, 9, 9, { relisted: true }),
  ]
  // A fifth of 20 is 4. At equal prices the higher index goes first: step 3 brings 3 coins, step 2
  // makes it 6.
  const held = stepsToHold(steps, 20n)
  expect([held?.steps.map(({ v }) => v), held?.amt]).toEqual([[3, 2], 6n])
  // A fifth of 60 is 12, but the steps that count hold 10. A fifth of 4 rounds down to 0.
  expect(stepsToHold(steps, 60n)).toBeNull()
  expect(stepsToHold(steps, 4n)).toBeNull()
})
