// What the house keeps of each bet, worked out over everything that can happen, so that a mistake in a pay table shows
// up here.
import { expect, test } from 'vitest'
import { baccaratReturn, type Coup, dealCoup } from './baccarat.ts'
import type { Card } from './cards.ts'
import {
  type CrapsBets,
  type CrapsRoll,
  type CrapsTable,
  canTakeDown,
  crapsTotal,
  newCrapsTable,
  resolveRoll,
} from './craps.ts'
import { LOTTO_PAYS } from './lotto.ts'
import { WHEEL_BETS, WHEEL_SEGMENTS, wheelReturn } from './money-wheel.ts'
import { ROULETTE_SPOTS, ROULETTE_WHEEL_ORDER, rouletteReturn } from './roulette.ts'
import { pullSlots } from './slots.ts'

const sum = (values: readonly number[]) => values.reduce((all, value) => all + value, 0)
const upTo = (n: number) => Array.from({ length: n }, (_, i) => i)
/**
 * All 36 ordered throws of two dice, each equally likely, so a plain mean over them is an exact
 * average. For example, i = 7 gives 2 and 2.
 */
const DICE = upTo(36).map((i) => [(i % 6) + 1, Math.floor(i / 6) + 1] as const)

test('every bet at roulette keeps 2 of 38 for the house', () => {
  const spots = [...ROULETTE_SPOTS.values()]
  const backs = spots.map((spot) =>
    sum(ROULETTE_WHEEL_ORDER.map((result) => rouletteReturn({ spot, amount: 1 }, result))),
  )
  expect(new Set(ROULETTE_WHEEL_ORDER).size).toBe(38)
  // The 50 spots are 38 numbers, three dozens, three columns and six even chances. $1 on each
  // result gets 36 back: 1 * 36 for a number, 12 * 3 for a dozen, 18 * 2 for red.
  expect(backs).toEqual(Array(50).fill(36))
})

test('the money wheel has its 54 segments, and pays for each symbol what its board says', () => {
  const backs = WHEEL_BETS.map((symbol) => sum(WHEEL_SEGMENTS.map((_, at) => wheelReturn(symbol, 1, at))))
  // Each product is the number of segments with the symbol times the dollars back, stake included.
  // The 24 segments of 1 give 2 each.
  expect(backs).toEqual([24 * 2, 15 * 3, 7 * 6, 4 * 11, 2 * 21, 41, 41])
})

test('all possible pulls of a slot machine together win the amounts that its strips were made for', () => {
  const won = [1, 2, 3].map((coins) =>
    sum(
      upTo(22 ** 3).map((i) => {
        // Reads i as three digits in base 22, one for each reel, so every combination of stops
        // comes up once. The pull draws one number for each reel, in order, and shift hands them
        // out.
        const stops = [i % 22, Math.floor(i / 22) % 22, Math.floor(i / 484)]
        return pullSlots(coins, () => stops.shift() ?? 0).pays
      }),
    ),
  )
  // Two coins win twice as much as one. Three coins win 1600 more than three times as much,
  // because the single top line pays 4000 instead of 2400.
  expect(won).toEqual([9799, 19598, 30997])
})

const withBets = (point: number | null, bets: Partial<CrapsBets>): CrapsTable => {
  const table = newCrapsTable()
  return { ...table, point, bets: { ...table.bets, ...bets } }
}

const rolls = (table: CrapsTable) => DICE.map((dice) => resolveRoll(table, dice))
const mean = (values: readonly number[]) => sum(values) / values.length
const isDecided = ({ paid, lost }: CrapsRoll) => paid > 0 || lost > 0
/**
 * What the player gains: the money paid out minus the money that left the table. A lost bet of 1
 * gives 0 - (1 - 0) = -1.
 */
const net = (before: CrapsTable, { table, paid }: CrapsRoll) => paid - (crapsTotal(before) - crapsTotal(table))
/** What a bet wins on average, counting only the rolls that decide it. */
const worth = (table: CrapsTable) =>
  mean(
    rolls(table)
      .filter(isDecided)
      .map((roll) => net(table, roll)),
  )

test.each([
  ['pass', 7 / 495],
  ['dontPass', 3 / 220],
] as const)('craps, %s: the house keeps %f', (kind, edge) => {
  const start = withBets(null, { [kind]: 1 })
  // A first roll that decides nothing is worth what its new table wins on average. Rolls that
  // change nothing can be left out there, since they only repeat the same situation.
  const ends = rolls(start).map((roll) => (isDecided(roll) ? net(start, roll) : worth(roll.table)))
  expect(-mean(ends)).toBeCloseTo(edge, 12)
})

test('the house keeps 2 of 36 of field bets at craps, 1 of 66 of place bets, and nothing of odds bets', () => {
  expect(-worth(withBets(null, { field: 1 }))).toBeCloseTo(2 / 36, 12)
  // Five throws make a 6 and six make a 7. The bet gains 70 five times and loses 60 six times, so
  // it loses 10 / 11 of a dollar on average, which is 1/66 of 60.
  expect(-worth(withBets(5, { place6: 60 })) / 60).toBeCloseTo(1 / 66, 12)
  expect(-worth(withBets(5, { place8: 60 })) / 60).toBeCloseTo(1 / 66, 12)
  for (const point of [4, 5, 6, 8, 9, 10]) expect(worth(withBets(point, { odds: 30 }))).toBeCloseTo(0, 12)
})

test('after a roll at craps, every dollar on the table has stayed, was lost, or came back', () => {
  for (const point of [null, 4, 5, 6, 8, 9, 10])
    for (const dice of DICE) {
      // Odds are set only when there is a point, because they belong to one.
      const before = withBets(point, {
        pass: 10,
        dontPass: 20,
        odds: point ? 20 : 0,
        field: 40,
        place6: 80,
        place8: 160,
      })
      const { table, paid, lost } = resolveRoll(before, dice)
      const gone = crapsTotal(before) - crapsTotal(table)
      // The paid money holds the winnings as well as returned stakes, so it may be more than what
      // left the table without being lost, but never less.
      expect(paid).toBeGreaterThanOrEqual(gone - lost)
      expect(lost).toBeLessThanOrEqual(gone)
      expect(canTakeDown(table, 'pass')).toBe(table.point === null)
    }
})

/**
 * Visits every coup (a round of baccarat) that eight decks allow, with its chance. Only the values of the cards count.
 */
function coups(visit: (coup: Coup, chance: number) => void): void {
  // Eight decks have 32 cards of each value from 1 to 9, and 128 that count as 0: the tens, jacks,
  // queens and kings.
  const left = upTo(10).map((value): number => (value ? 32 : 128))
  const cards: Card[] = []
  const deal = (chance: number) => {
    // A coup has four to six cards, and is visited once its last card is there.
    if (cards.length >= 4) {
      let used = 0
      // If the coup asks for more cards than there are, it gets a filler worth 0 and the count
      // runs past the list. The result is then dropped, and another card is tried below.
      const coup = dealCoup(() => cards[used++] ?? { rank: 10, suit: 0 })
      if (used === cards.length) return visit(coup, chance)
    }
    const all = sum(left)
    for (const value of upTo(10)) {
      const count = left[value] ?? 0
      // The card leaves the shoe while the deeper cards are dealt and is put back afterwards, so
      // that the next value starts from the same shoe. The chance uses the count from before it
      // left.
      left[value] = count - 1
      cards.push({ rank: value || 10, suit: 0 })
      deal((chance * count) / all)
      cards.pop()
      left[value] = count
    }
  }
  deal(1)
}

test('the house keeps 1.24% of player bets at baccarat, 1.06% of banker bets and 14.36% of tie bets', () => {
  const back = { player: 0, banker: 0, tie: 0 }
  let all = 0
  coups((coup, chance) => {
    all += chance
    // With a stake of 100, the sum over all coups is the percentage that comes back.
    for (const kind of ['player', 'banker', 'tie'] as const) back[kind] += chance * baccaratReturn(kind, 100, coup)
  })
  // The chances add up to 1 only if no coup is left out or visited twice.
  expect(all).toBeCloseTo(1, 10)
  expect(back.player).toBeCloseTo(100 - 1.2351, 3)
  expect(back.banker).toBeCloseTo(100 - 1.0579, 3)
  expect(back.tie).toBeCloseTo(100 - 14.3596, 3)
})

test('a lotto ticket pays back about three quarters of its price, however many numbers it has', () => {
  // Uses C(n, k) = C(n - 1, k - 1) * n / k, so choose(20, 2) is 19 * 20 / 2 = 190.
  const choose = (n: number, k: number): number => (k ? (choose(n - 1, k - 1) * n) / k : 1)
  const backs = Object.entries(LOTTO_PAYS).map(([count, pays]) => {
    const picks = Number(count)
    // The chance that this many picks are among the 20 drawn numbers and the rest among the other
    // 60. For a ticket with one number it is 20 / 80, and at a pay of 3 that gives 0.75 back.
    const chance = (caught: number) => (choose(20, caught) * choose(60, picks - caught)) / choose(80, picks)
    return sum(Object.entries(pays).map(([caught, pay]) => pay * chance(Number(caught))))
  })
  for (const back of backs) expect(Math.abs(back - 0.757)).toBeLessThan(0.026)
})
