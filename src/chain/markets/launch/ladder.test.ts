/*
 * Checks the arithmetic of a coin's ladder and the launch record built from it. Orders go through
 * `planLadder`, which either returns amounts and prices or throws, and `launchRecord` turns a plan
 * into the payload that names its steps. No wallet or network is involved.
 */
import { expect, test } from 'vitest'
import { heldOf, indexingSats, type LadderOrder, planLadder } from './ladder.ts'
import { launchRecord } from './launch-scripts.ts'

test.each<[LadderOrder, string[], number[]]>([
  [{ supply: '1000', steps: 4, firstSats: 100, lastSats: 800 }, ['250', '250', '250', '250'], [100, 200, 400, 800]],
  // Rounded, the second price would be 1 again, so it is raised to 2. That raises the last one to 3, although 2 was
  // asked for.
  [{ supply: '10', steps: 3, firstSats: 1, lastSats: 2 }, ['3', '3', '4'], [1, 2, 3]],
])('the steps of a ladder are worked out from %o', (order, amounts, prices) => {
  // With 4 steps the factor is 8 ** (1 / 3) = 2, so 100 doubles up to 800. Of 10 coins in 3 steps,
  // 10 / 3 gives 3 each, and the last step gets 10 - 6 = 4.
  const steps = planLadder(order)
  expect(steps.map(({ amt }) => amt)).toEqual(amounts)
  expect(steps.map(({ price }) => price)).toEqual(prices)
})

// Prices are rounded down before they are compared: 100.9 becomes 100, no more than the first
// price, and 0.5 becomes 0.
test.each<[Partial<LadderOrder>, string]>([
  [{ steps: 101 }, 'A ladder has 2 to 100 steps.'],
  [{ steps: 1 }, 'A ladder has 2 to 100 steps.'],
  [{ supply: '5', steps: 6 }, 'The supply must be at least the number of steps.'],
  [{ supply: '1.5' }, 'The supply is a whole number'],
  [{ lastSats: 100.9 }, 'The last step must cost more than the first'],
  [{ firstSats: 0.5 }, 'The last step must cost more than the first'],
])('a ladder with %o is refused', (part, message) =>
  expect(() => planLadder({ supply: '1000', firstSats: 100, lastSats: 800, ...part })).toThrow(message),
)

test('a launch keeps back a fifth of its coins, and pays the indexer for every step', () => {
  // BigInt division drops the fraction, so a supply of 4 keeps back nothing. For 20 steps the fee
  // is (2 * 20 + 5) * 1,000.
  expect([heldOf(1_000_000_000n), heldOf(4n), indexingSats(20)]).toEqual([200_000_000n, 0n, 45_000])
})

test('the record of a launch names the steps of its ladder', () => {
  const plan = [{ amt: '4', price: 1 }]
  const notice = { token: 't', sym: 'TACO', pot: '51', arbiters: ['a', 'b', 'c'], plan, t: 5 }
  expect(JSON.stringify(launchRecord({ ...notice, about: ' Good. ', pool: { v: 1, amt: '1' } }).payload)).toBe(
    '{"token":"t","sym":"TACO","name":"TACO","about":"Good.","pot":"51","arbiters":["a","b","c"],"steps":[{"v":0,"amt":"4","price":1}],"pool":{"v":1,"amt":"1"}}',
  )
  // A blank `about` is empty once trimmed, so its key is left out, as is a null pool.
  expect(launchRecord({ ...notice, about: ' ', pool: null })).toEqual({
    p: 'morvik-assert',
    type: 'launch',
    payload: {
      token: 't',
      sym: 'TACO',
      name: 'TACO',
      pot: '51',
      arbiters: ['a', 'b', 'c'],
      steps: [{ v: 0, amt: '4', price: 1 }],
    },
    t: 5,
    app: 'quenrix',
  })
})
