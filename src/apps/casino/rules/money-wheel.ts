// The money wheel: 54 segments, each with a symbol to bet on.
import type { Below } from './draws.ts'

export type WheelSymbol = 1 | 2 | 5 | 10 | 20 | 'vyk' | 'star'

/** Clockwise around the wheel. */
// biome-ignore format: one wheel
export const WHEEL_SEGMENTS: readonly WheelSymbol[] = [
  'vyk', 2, 1, 5, 1, 2, 10, 1, 2, 1, 1, 5, 2, 20, 1, 2, 1, 1, 5, 2, 10, 1, 1, 2, 1, 1, 5,
  'star', 2, 1, 2, 1, 1, 10, 5, 2, 1, 2, 1, 1, 20, 2, 5, 1, 2, 1, 10, 1, 2, 5, 1, 2, 1, 1,
]

/** In the order of the boxes under the wheel. */
export const WHEEL_BETS: readonly WheelSymbol[] = [1, 2, 5, 10, 20, 'vyk', 'star']

/** How many dollars each dollar wins. The stake comes back in addition. */
export const wheelPays = (symbol: WheelSymbol): number => (typeof symbol === 'number' ? symbol : 40)

export const wheelLabel = (symbol: WheelSymbol): string =>
  typeof symbol === 'number' ? `$${symbol}` : symbol.toUpperCase()

/** Dollars back, stake included. */
export const wheelReturn = (symbol: WheelSymbol, dollars: number, segment: number): number =>
  WHEEL_SEGMENTS[segment] === symbol ? dollars * (wheelPays(symbol) + 1) : 0

export const spinMoneyWheel = (below: Below): number => below(WHEEL_SEGMENTS.length)
