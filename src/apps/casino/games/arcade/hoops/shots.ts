// Decides how a throw at Velmora Hoops ends. Places across the court are measured from 0 in the middle.

import { clamp } from '#common/numbers.ts'
import type { Below } from '../../../rules/draws.ts'
import type { TicketTable } from '../cabinet/ticket-table.ts'

export const GAME_MS = 30_000
/** When the hoop begins to slide and each basket counts three points, in milliseconds since the game began. */
export const SLIDE_FROM = 20_000
/** How long a ball flies from the hand to the rim. */
export const FLIGHT_MS = 650

export const HOOPS_TICKETS: TicketTable = [
  [0, 4],
  [8, 8],
  [16, 12],
  [26, 18],
  [38, 26],
  [52, 38],
  [68, 52],
  [86, 70],
]

/** The speed of a perfect throw. `depth` says how far a throw is off this speed, in units of `STEP`. */
const BEST_SPEED = 9
const STEP = 2.6
/** How far to the side of its start a throw can aim at most. */
const REACH = 3

/** Where the hoop is at that time of the game. `way` says to which side it slides first. */
export const hoopAt = (ms: number, way: 1 | -1): number =>
  ms < SLIDE_FROM ? 0 : way * 0.55 * Math.sin(((ms - SLIDE_FROM) / 2400) * 2 * Math.PI)

export type Outcome = 'swish' | 'bank' | 'rim-in' | 'rim-out' | 'short' | 'long' | 'wide'
export interface Shot {
  readonly outcome: Outcome
  /** 0 for a miss. */
  readonly points: number
  /** Where across the court the ball comes down. */
  readonly u: number
  /** The side of the hoop on which the ball comes down. */
  readonly side: 1 | -1
}

function outcomeOf(depth: number, miss: number, below: Below): Outcome {
  if (depth < -1) return 'short'
  if (depth > 1.4) return 'long'
  if (miss <= 0.12 && Math.abs(depth) <= 0.5) return 'swish'
  if (miss <= 0.12 && depth > 0.5 && depth <= 1.1) return 'bank'
  if (miss > 0.24) return 'wide'
  return below(2) === 0 ? 'rim-in' : 'rim-out'
}

/**
 * Judges a throw that was let go at the time `at` and aimed at the place `u`. Chance decides only about a ball that
 * hits the rim.
 */
export function judgeShot(at: number, u: number, speed: number, way: 1 | -1, below: Below): Shot {
  const lands = at + FLIGHT_MS
  const hoop = hoopAt(lands, way)
  const outcome = outcomeOf((speed - BEST_SPEED) / STEP, Math.abs(u - hoop), below)
  const isIn = outcome === 'swish' || outcome === 'bank' || outcome === 'rim-in'
  return { outcome, points: isIn ? (lands > SLIDE_FROM ? 3 : 2) : 0, u, side: u < hoop ? -1 : 1 }
}

/** Where a throw from `x` towards `aim` meets the rim's height, at most `REACH` to the side. */
export const aimOf = (x: number, aim: number): number => x + REACH * clamp((aim - x) / REACH, -1, 1)
