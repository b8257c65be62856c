// A ball on its way up the alley: where it is drawn at each moment after it was rolled.

import { clamp } from '#common/numbers.ts'
import { ALLEY_TARGETS, type AlleyGeometry, boardPoint, lanePoint } from '../../../draw/arcade/fields/alley-field.ts'
import { BOARD_SPEED, LANE, type Roll } from './rolls.ts'

export interface Ball {
  readonly roll: Roll
  /** How far up the lane the ball left the hand, from 0 at the player to 4 at the board. */
  readonly from: number
  readonly t0: number
  /** How long the ball takes to the end of the lane, in milliseconds. */
  readonly laneMs: number
}

interface BallView {
  readonly x: number
  readonly y: number
  readonly r: number
  readonly onLane: boolean
  readonly isSinking?: boolean
  readonly isDone?: boolean
}

const SHORT_MS = 1100
const HOP_MS = 220
const SINK_MS = 150
/** The radius of a ball on the board. */
const RADIUS = 3.2
/** A ball that rattles hits the top of the board after this part of its hop. */
const RATTLES = 0.7
export const rattleMs = ({ laneMs }: Ball): number => laneMs + RATTLES * HOP_MS

function placeOnLane(geometry: AlleyGeometry, { points }: Roll, depth: number) {
  const next = Math.max(
    1,
    points.findIndex(([, at]) => at >= depth),
  )
  const [u0, d0] = points[next - 1] ?? [0, 0]
  const [u1, d1] = points[next] ?? [0, LANE]
  return lanePoint(geometry, d1 > d0 ? u0 + ((u1 - u0) * (depth - d0)) / (d1 - d0) : u1, depth)
}

/** Where a ball sinks into its cup, or into the gutter. */
function sinkPoint({ cup, u }: Roll): readonly [u: number, v: number] {
  const target = ALLEY_TARGETS.find(({ id }) => id === cup)
  if (!target) return [u, 0.03]
  const room = Math.max(0, (target.wide ?? 0) - 0.08)
  return [clamp(u, target.u - room, target.u + room), target.v]
}

const between = (from: Point, to: Point, part: number, partDown = part) => ({
  x: from.x + (to.x - from.x) * part,
  y: from.y + (to.y - from.y) * partDown,
})
interface Point {
  readonly x: number
  readonly y: number
}

export function ballAt(geometry: AlleyGeometry, ball: Ball, ms: number): BallView {
  const { roll, from, laneMs } = ball
  if (roll.how === 'short') {
    const g = clamp(ms / SHORT_MS, 0, 1)
    const reach = clamp((roll.speed / BOARD_SPEED) ** 2 * 0.8, 0.12, 0.86)
    const turn = Math.max(from + 0.4, LANE * reach)
    const swing = Math.sin(Math.PI * g)
    const depth = g < 0.5 ? from + (turn - from) * swing : turn * swing
    return { ...placeOnLane(geometry, roll, depth), onLane: true, isDone: g === 1 }
  }
  if (ms < laneMs) {
    const g = ms / laneMs
    const depth = from + (LANE - from) * (1 - 0.35 * (1 - g) ** 2 - 0.65 * (1 - g))
    return { ...placeOnLane(geometry, roll, depth), onLane: true }
  }
  const onBoard = { r: RADIUS, onLane: false }
  const landing = boardPoint(geometry, roll.u, roll.v)
  const hop = (ms - laneMs) / HOP_MS
  if (hop < 1) {
    const end = lanePoint(geometry, roll.at, LANE)
    const isRattle = roll.how === 'rattle'
    const top = isRattle ? boardPoint(geometry, roll.at, 1.34) : landing
    if (isRattle && hop >= RATTLES) return { ...between(top, landing, (hop - RATTLES) / (1 - RATTLES)), ...onBoard }
    const part = isRattle ? hop / RATTLES : hop
    const { x, y } = between(end, top, part)
    return { x, y: y - 9 * Math.sin(Math.PI * part), ...onBoard }
  }
  const [u, v] = sinkPoint(roll)
  const sink = boardPoint(geometry, u, v)
  const fallMs = clamp(Math.abs(roll.v - v) * 520, 90, 520)
  const fallen = ms - laneMs - HOP_MS
  if (fallen < fallMs) return { ...between(landing, sink, (fallen / fallMs) ** 2, fallen / fallMs), ...onBoard }
  const sunk = (fallen - fallMs) / SINK_MS
  return { ...sink, r: Math.max(1, RADIUS - 2.2 * sunk), onLane: false, isSinking: true, isDone: sunk >= 1 }
}
