// The data of a run: one life in the maze, from the start to the player's death. `MazeLife` contains the totals of all
// runs.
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

/** A number that is not negative. */
const some = as(number, (value) => (value >= 0 ? value : MISFIT))

/** The height of the district that the key opens, and the colour of the key. */
const HeldKey: Shape<[number, 'red' | 'blue' | 'yellow']> = (value) => {
  if (!Array.isArray(value)) return MISFIT
  const height = count(value[0])
  const color = oneOf('red', 'blue', 'yellow')(value[1])
  return height === MISFIT || color === MISFIT ? MISFIT : [height, color]
}

/**
 * A run as it is stored on the device and on chain. Missing or invalid values become 0, false or empty, so that a
 * damaged save can't break the maze.
 */
export const MazeRunShape = record({
  /** Unix seconds, like `savedAt`. */
  startedAt: or(count, 0),
  /** The highest district that was reached in this run, and the district where the player is. */
  furthest: or(count, 0),
  district: or(count, 0),
  kills: or(count, 0),
  damage: or(some, 0),
  /** How often each weapon was used. */
  shots: as(bookOf(count), (shots): Record<string, number> => Object.fromEntries(shots)),
  /** Whether a cheat code was typed. The run is then not ranked. */
  cheated: or(flag, false),
  x: or(number, 0),
  z: or(number, 0),
  yaw: or(number, 0),
  /** How many seconds the run has been played. */
  seconds: or(some, 0),
  keys: listOf(HeldKey),
  switched: listOf(count),
  secrets: listOf(count),
  /** The ids of loot that was taken, foes that died, and crates and barrels that broke. The newest comes last. */
  gone: listOf(text),
  savedAt: or(count, 0),
  /** The version of the layout in which the place was saved. */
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

/** Returns the highest district that the player has ever reached. A run with a cheat code does not count. */
export const bestWith = ({ best }: MazeLife, { cheated, furthest }: MazeRun): number =>
  cheated ? best : Math.max(best, furthest)

export const newLife = (): MazeLife => ({ deaths: 0, runs: 1, best: 0, kills: 0, shots: 0, damage: 0, seconds: 0 })
