/*
 * Checks races and the lotto, from the block hash to the dollars paid back. Made-up hashes go
 * through the same steps as real ones: one gives the field and its prices, another the finish, and
 * the order of the finish decides the bets. Some tests pin exact results, because every device
 * must agree on them; others run many hashes and check rules that have to hold for each race or on
 * average.
 */
import { expect, test } from 'vitest'
import { drawLottoBalls, lottoDraw, lottoReturn, quickPicks } from './lotto.ts'
import { ladderOdds, oddsText, raceBetReturn, raceField, raceFinish, raceProgress } from './races.ts'

/**
 * Writes the number as 64 hex digits, the length of a 32-byte hash, so each number gives its own
 * repeatable hash.
 */
const hashOf = (n: number) => n.toString(16).padStart(64, '0')

test('a race follows from two hashes, the same on every device', () => {
  const run = raceFinish(raceField(900_001, hashOf(1)), hashOf(2))
  expect(run.race.horses.map(({ name, win }) => `${name} ${oddsText(win)}`)).toEqual([
    'Pine Ghost 8-1',
    'Copper Vyk 12-1',
    'Steppe Wind 25-1',
    'Coral Belle 9-5',
    'Frost Comet 4-1',
    'Salt Flat 20-1',
    'Lucky Nonce 3-1',
    'Red Jacket 5-1',
  ])
  // These are posts, which start at 1, and not places in a list: post 3, Steppe Wind at 25-1,
  // wins.
  expect(run.order).toEqual([3, 8, 5, 1, 4, 7, 6, 2])
  // The finish above used the same hash, but the lotto has its own label and so its own draws.
  expect(lottoDraw(900_001, hashOf(2)).slice(0, 6)).toEqual([45, 57, 27, 53, 22, 16])
})

test('chances add up, prices fall from win to show, and the house keeps its share of every race', () => {
  for (let n = 1; n <= 200; n++) {
    const { horses } = raceField(n, hashOf(n))
    expect(horses.reduce((sum, { chance }) => sum + chance, 0)).toBeCloseTo(1, 12)
    // Three horses finish among the first three, so these chances add up to 3 and not to 1.
    expect(horses.reduce((sum, { show }) => sum + show, 0)).toBeCloseTo(3, 12)
    for (const { chance, place, show, win, placeOdds, showOdds } of horses) {
      const [first, second, third] = [win, placeOdds, showOdds].map(([a, b]) => a / b) as [number, number, number]
      expect(first >= second && second >= third).toBe(true)
      // At the lowest price the house may keep less, because there is no lower one to offer.
      for (const [odds, likely] of [
        [first, chance],
        [second, place],
        [third, show],
      ] as const)
        if (odds > 0.2) expect(likely * (1 + odds)).toBeLessThanOrEqual(0.85 + 1e-9)
    }
  }
})

test('horses win as often as their chances say', () => {
  const race = raceField(7, hashOf(7))
  const wins = Array<number>(8).fill(0)
  for (let n = 0; n < 4000; n++) {
    // The order holds posts from 1 to 8, while the list of wins starts at 0.
    const winner = (raceFinish(race, hashOf(n)).order[0] ?? 0) - 1
    wins[winner] = (wins[winner] ?? 0) + 1 / 4000
  }
  // With 4000 races the standard error of a share is below 0.008, so 0.03 leaves ample room. The
  // hashes are fixed, so the result is the same on each run.
  for (const { post, chance } of race.horses) expect(Math.abs((wins[post - 1] ?? 0) - chance)).toBeLessThan(0.03)
})

// For 0.5 the most the house can offer is 0.85 / 0.5 - 1 = 0.7, and the best step not above it is
// 3-5. For 0.9 the result is negative, so the lowest price, 1-5, is used.
test.each([
  [0.5, '3-5'],
  [0.25, '2-1'],
  [0.125, '5-1'],
  [0.05, '15-1'],
  [0.9, '1-5'],
])('a chance of %f is offered at %s', (chance, odds) => expect(oddsText(ladderOdds(chance))).toBe(odds))

// The finish is 3, 5, 1, 2 and so on. Horse 1 comes third, so $3 to show at 1-5 gives 3 + 0.6 =
// 3.6; horse 2 comes fourth and gets nothing.
test.each([
  ['win', 3, [9, 2], 10, 55],
  ['win', 5, [9, 2], 10, 0],
  ['place', 5, [1, 1], 10, 20],
  ['show', 1, [1, 5], 3, 3.6],
  ['show', 2, [1, 5], 3, 0],
] as const)('a %s bet on #%i at %s', (kind, post, odds, amount, back) => {
  expect(raceBetReturn({ post, kind, odds, amount }, [3, 5, 1, 2, 4, 6, 7, 8])).toBe(back)
})

test('a horse reaches the finish at its own time, and never runs backwards', () => {
  for (const style of [-0.12, 0, 0.12]) {
    // The 101 samples run from 0 to 20 seconds, so the last one falls exactly on the finish.
    const run = Array.from({ length: 101 }, (_, i) => raceProgress({ finish: 20, style }, i / 5))
    expect(run.every((share, i) => share >= (run[i - 1] ?? 0))).toBe(true)
    expect([run[0], run[100]]).toEqual([0, 1])
  }
  // Halfway the wave is 1, which gives 0.5 + 0.12 * 1 * 0.5 = 0.56.
  expect(raceProgress({ finish: 20, style: 0.12 }, 10)).toBe(0.56)
})

test('a lotto draw has twenty different balls, and a ticket is paid by how many of them it has', () => {
  const balls = drawLottoBalls(() => 0)
  expect([balls.length, new Set(balls).size]).toEqual([20, 20])
  expect(lottoReturn(balls.slice(0, 10), 1, balls)).toBe(100_000)
  expect(lottoReturn([balls[0] ?? 0], 2, balls)).toBe(6)
  // Drawing zeros moves each number one place forward and 1 to the end, so the list starts 2, 3,
  // 4.
  expect(quickPicks(6, () => 0)).toEqual([2, 3, 4, 5, 6, 7])
})
