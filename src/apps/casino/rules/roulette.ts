// Roulette with two zeros. The double zero is pocket 37.
import type { Below } from './draws.ts'

const DOUBLE_ZERO = 37

/** Clockwise around the wheel. */
// biome-ignore format: one wheel
export const ROULETTE_WHEEL_ORDER: readonly number[] = [
  0, 28, 9, 26, 30, 11, 7, 20, 32, 17, 5, 22, 34, 15, 3, 24, 36, 13, 1,
  DOUBLE_ZERO, 27, 10, 25, 29, 12, 8, 19, 31, 18, 6, 21, 33, 16, 4, 23, 35, 14, 2,
]
const RED_NUMBERS: ReadonlySet<number> = new Set([1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36])

export const pocketLabel = (pocket: number): string => (pocket === DOUBLE_ZERO ? '00' : String(pocket))

export function pocketColour(pocket: number): 'green' | 'red' | 'black' {
  if (pocket === 0 || pocket === DOUBLE_ZERO) return 'green'
  return RED_NUMBERS.has(pocket) ? 'red' : 'black'
}

/** What a bet covers. */
export type RouletteSpot =
  | { readonly kind: 'number'; readonly n: number }
  | { readonly kind: 'dozen'; readonly d: number }
  | { readonly kind: 'column'; readonly c: number }
  | { readonly kind: 'red' | 'black' | 'odd' | 'even' | 'low' | 'high' }

/** Returns a short name for a bet: "n37", "d2", "c1" or "red". */
export function spotKey(spot: RouletteSpot): string {
  if (spot.kind === 'number') return `n${spot.n}`
  if (spot.kind === 'dozen') return `d${spot.d}`
  return spot.kind === 'column' ? `c${spot.c}` : spot.kind
}

const CHANCES = ['red', 'black', 'odd', 'even', 'low', 'high'] as const

/** Everything that can be bet on, by its short name. */
export const ROULETTE_SPOTS: ReadonlyMap<string, RouletteSpot> = new Map(
  [
    ...ROULETTE_WHEEL_ORDER.map((n): RouletteSpot => ({ kind: 'number', n })),
    ...[1, 2, 3].flatMap((n): RouletteSpot[] => [
      { kind: 'dozen', d: n },
      { kind: 'column', c: n },
    ]),
    ...CHANCES.map((kind): RouletteSpot => ({ kind })),
  ].map((spot) => [spotKey(spot), spot]),
)

/** How many dollars each dollar wins. The stake comes back in addition. */
const ROULETTE_PAYOUTS: Readonly<Record<RouletteSpot['kind'], number>> = {
  number: 35,
  dozen: 2,
  column: 2,
  red: 1,
  black: 1,
  odd: 1,
  even: 1,
  low: 1,
  high: 1,
}

/** A zero wins only for a bet on that zero. */
function spotWins(spot: RouletteSpot, result: number): boolean {
  if (spot.kind === 'number') return spot.n === result
  if (pocketColour(result) === 'green') return false
  switch (spot.kind) {
    case 'dozen':
      return spot.d === Math.ceil(result / 12)
    case 'column':
      return spot.c === ((result - 1) % 3) + 1
    case 'odd':
      return result % 2 === 1
    case 'even':
      return result % 2 === 0
    case 'low':
      return result <= 18
    case 'high':
      return result > 18
    default:
      return spot.kind === pocketColour(result)
  }
}

interface RouletteBet {
  readonly spot: RouletteSpot
  /** Dollars. */
  readonly amount: number
}

/** Dollars back, stake included. */
export const rouletteReturn = ({ spot, amount }: RouletteBet, result: number): number =>
  spotWins(spot, result) ? amount * (ROULETTE_PAYOUTS[spot.kind] + 1) : 0

export const spinRoulette = (below: Below): number => below(ROULETTE_WHEEL_ORDER.length)
