// The lotto: 20 of 80 numbers are drawn. A ticket has one to ten numbers.
import { type Below, blockHashDraws, shuffle } from './draws.ts'

export const LOTTO_NUMBERS = 80
const LOTTO_BALLS = 20
export const LOTTO_MAX_PICKS = 10

/**
 * What a ticket pays for each dollar of its price. The first key is how many numbers the ticket has, the second how
 * many of them were drawn.
 */
export const LOTTO_PAYS: Readonly<Record<number, Readonly<Record<number, number>>>> = {
  1: { 1: 3 },
  2: { 2: 13 },
  3: { 2: 1, 3: 46 },
  4: { 2: 1, 3: 5, 4: 100 },
  5: { 3: 1, 4: 15, 5: 750 },
  6: { 3: 1, 4: 4, 5: 95, 6: 1500 },
  7: { 4: 2, 5: 22, 6: 400, 7: 7000 },
  8: { 5: 10, 6: 100, 7: 1500, 8: 25_000 },
  9: { 5: 5, 6: 45, 7: 330, 8: 4000, 9: 40_000 },
  10: { 5: 2, 6: 22, 7: 150, 8: 1000, 9: 5000, 10: 100_000 },
}

const shuffledNumbers = (below: Below) =>
  shuffle(
    Array.from({ length: LOTTO_NUMBERS }, (_, i) => i + 1),
    below,
  )

/** The balls in the order in which they come. */
export const drawLottoBalls = (below: Below): number[] => shuffledNumbers(below).slice(0, LOTTO_BALLS)

/** The balls that block `n` draws. They follow from the block's hash. */
export const lottoDraw = (n: number, hash: string): number[] => drawLottoBalls(blockHashDraws(hash, `lotto:${n}`).below)

export const caughtCount = (picks: readonly number[], balls: readonly number[]): number =>
  picks.filter((pick) => balls.includes(pick)).length

/** Dollars back for a ticket of this price. */
export const lottoReturn = (picks: readonly number[], price: number, balls: readonly number[]): number =>
  price * (LOTTO_PAYS[picks.length]?.[caughtCount(picks, balls)] ?? 0)

/** Different random numbers, in ascending order. */
export const quickPicks = (count: number, below: Below): number[] =>
  shuffledNumbers(below)
    .slice(0, count)
    .sort((a, b) => a - b)
