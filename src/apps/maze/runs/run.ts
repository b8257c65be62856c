// One life in the maze, from Genesis to the player's death, and what all lives on this device come to.
import { unixHere } from '#common/clock.ts'
import {
  as,
  bookOf,
  count,
  flag,
  listOf,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'

/** From 0 on; a place or a time may have a fraction. */
const some = as(number, (value) => (value >= 0 ? value : MISFIT))

/** [the height that it opens, its colour]. */
const HeldKey: Shape<[number, 'red' | 'blue' | 'yellow']> = (value) => {
  if (!Array.isArray(value)) return MISFIT
  const height = count(value[0])
  const color = oneOf('red', 'blue', 'yellow')(value[1])
  return height === MISFIT || color === MISFIT ? MISFIT : [height, color]
}

/** What is missing or odd becomes what a fresh run has: nothing stored or sent can break the maze. */
export const MazeRunShape = record({
  /** Seconds, as all times here. */
  startedAt: or(count, 0),
  /** The highest district of this run, and the one stood in last. */
  furthest: or(count, 0),
  district: or(count, 0),
  kills: or(count, 0),
  damage: or(some, 0),
  /** Uses by weapon. */
  shots: as(bookOf(count), (shots): Record<string, number> => Object.fromEntries(shots)),
  /** A code was typed: the run is not ranked. */
  cheated: or(flag, false),
  x: or(number, 0),
  z: or(number, 0),
  yaw: or(number, 0),
  /** Played so far. */
  seconds: or(some, 0),
  keys: listOf(HeldKey),
  switched: listOf(count),
  secrets: listOf(count),
  /** What was taken, killed or broken, the latest last. */
  gone: listOf(text),
  savedAt: or(count, 0),
  /** The generation of layouts that the place belongs to. */
  layout: maybe(text),
})
export type MazeRun = Read<typeof MazeRunShape>

export const MazeLifeShape = record({
  deaths: or(count, 0),
  runs: or(count, 1),
  best: or(count, 0),
  kills: or(count, 0),
  shots: or(count, 0),
  damage: or(some, 0),
  seconds: or(some, 0),
})
export type MazeLife = Read<typeof MazeLifeShape>

export const newRun = (): MazeRun => ({
  startedAt: unixHere(),
  furthest: 0,
  district: 0,
  kills: 0,
  damage: 0,
  shots: {},
  cheated: false,
  x: 0,
  z: 0,
  yaw: 0,
  seconds: 0,
  keys: [],
  switched: [],
  secrets: [],
  gone: [],
  savedAt: 0,
})

/** The furthest ever, this run included: one in which a code was typed does not count. */
export const bestWith = ({ best }: MazeLife, { cheated, furthest }: MazeRun): number =>
  cheated ? best : Math.max(best, furthest)

export const newLife = (): MazeLife => ({ deaths: 0, runs: 1, best: 0, kills: 0, shots: 0, damage: 0, seconds: 0 })
