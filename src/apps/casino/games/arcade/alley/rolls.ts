// Works out where a ball that is rolled up Vyk Alley ends. `u` is a place across the lane or the board, with 0 in the
// middle. A depth is a place along the lane, from 0 at the player to 4 at the board. `v` is a height on the board, from
// 0 to 1.3.

import { clamp } from '#common/numbers.ts'
import { ALLEY_TARGETS } from '../../../draw/arcade/fields/alley-field.ts'
import type { Below } from '../../../rules/draws.ts'
import type { TicketTable } from '../cabinet/ticket-table.ts'

export const BALLS = 6
export const GUTTER = 'gutter'
const GUTTER_POINTS = 5
export const TOP_SCORE = BALLS * Math.max(...ALLEY_TARGETS.map(({ points }) => points))

export const ALLEY_TICKETS: TicketTable = [
  [0, 4],
  [90, 8],
  [150, 12],
  [220, 18],
  [300, 26],
  [400, 38],
  [500, 55],
  [600, 100],
]

export const LANE = 4
export const RAIL = 0.9
/** How far from the middle a ball can land at most. The board's edge is at 1. */
const EDGE = 0.98
const TOP = 1.3
const STEEPEST = 1.2
const MOST_BOUNCES = 8
const KEPT_SPEED = 0.8
const MOST_SPEED = 15
/** The lowest speed that reaches the board. A ball at `TOP_SPEED` reaches the board's top. */
export const BOARD_SPEED = 4
const TOP_SPEED = 12

interface LanePath {
  readonly points: readonly (readonly [u: number, depth: number])[]
  readonly bounces: number
  /** Where across the lane the ball meets the board. */
  readonly at: number
}

/**
 * Works out the ball's way up the lane: straight on, and bouncing off the rails. `slope` is how far across the lane it
 * goes for each step of depth.
 */
export function lanePath(from: number, slope: number): LanePath {
  const points: (readonly [number, number])[] = [[clamp(from, -RAIL, RAIL), 0]]
  let u = clamp(from, -RAIL, RAIL)
  let depth = 0
  let k = clamp(slope, -STEEPEST, STEEPEST)
  while (k && points.length <= MOST_BOUNCES) {
    const rail = k > 0 ? RAIL : -RAIL
    const next = depth + (rail - u) / k
    if (next >= LANE) break
    ;[u, depth, k] = [rail, next, -k]
    points.push([u, depth])
  }
  const at = clamp(u + k * (LANE - depth), -RAIL, RAIL)
  return { points: [...points, [at, LANE]], bounces: points.length - 1, at }
}

/**
 * The cup for a ball that lands at this place: the one that it falls into, or the next one below, into which it rolls
 * back down. `GUTTER` if it misses them all.
 */
export function cupAt(u: number, v: number): string {
  const holds = ALLEY_TARGETS.find((cup) =>
    cup.wide
      ? Math.abs(u - cup.u) <= cup.wide && Math.abs(v - cup.v) <= cup.r
      : Math.hypot(u - cup.u, v - cup.v) <= cup.r,
  )
  const below = () => ALLEY_TARGETS.find((cup) => cup.v < v && Math.abs(u - cup.u) <= (cup.wide ?? 0.92 * cup.r))
  return (holds ?? below())?.id ?? GUTTER
}

export const cupPoints = (id: string): number => ALLEY_TARGETS.find((cup) => cup.id === id)?.points ?? GUTTER_POINTS

export interface Roll extends LanePath {
  /**
   * "short": the ball comes back. "board": it lands on the board. "rattle": it hits the board's top first, and drops.
   */
  readonly how: 'short' | 'board' | 'rattle'
  readonly speed: number
  /** Where the ball lands on the board, and the cup that takes it; `cup` is null for a short ball. */
  readonly u: number
  readonly v: number
  readonly cup: string | null
}

/** Works out how a ball rolls. That depends on its start, direction and speed, and on chance. */
export function rollBall(from: number, slope: number, speed: number, below: Below): Roll {
  const path = lanePath(from, slope)
  const arriving = Math.min(MOST_SPEED, speed) * KEPT_SPEED ** path.bounces
  const scatter = (most: number, step: number) => (below(2 * most + 1) - most) * step
  if (arriving < BOARD_SPEED) return { ...path, how: 'short', speed: arriving, u: path.at, v: 0, cup: null }
  const height = (TOP * (arriving - BOARD_SPEED)) / (TOP_SPEED - BOARD_SPEED)
  const isRattle = height > 1.06 * TOP
  const u = clamp(path.at + (isRattle ? scatter(20, 0.02) : scatter(4, 0.01)), -EDGE, EDGE)
  const v = isRattle ? TOP : clamp(height + scatter(4, 0.01), 0.02, TOP)
  return { ...path, how: isRattle ? 'rattle' : 'board', speed: arriving, u, v, cup: cupAt(u, v) }
}
