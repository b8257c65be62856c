// Where runs are kept on the device.
import { parseJson } from '#common/json.ts'
import { count, or, type Read, readAs, record } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { type MazeLife, MazeLifeShape, type MazeRun, MazeRunShape, newLife, newRun } from './run.ts'

export interface Shelf {
  getItem(key: string): string | null
  setItem(key: string, text: string): void
}

export const deviceShelf: Shelf = {
  getItem: (key) => readStored(key),
  setItem: (key, text) => void writeStored(key, text),
}

const RUN = 'maze.run'
const LIFE = 'maze.life'

const readRecord = (shelf: Shelf, key: string): unknown => parseJson(shelf.getItem(key) ?? '')

/** Missing or invalid parts get their defaults. If nothing was stored, a new run or life begins. */
export const loadRun = (shelf: Shelf): MazeRun => readAs(MazeRunShape, readRecord(shelf, RUN)) ?? newRun()
export const loadLife = (shelf: Shelf): MazeLife => readAs(MazeLifeShape, readRecord(shelf, LIFE)) ?? newLife()

export const storeRun = (shelf: Shelf, run: MazeRun): void => shelf.setItem(RUN, JSON.stringify(run))
export const storeLife = (shelf: Shelf, life: MazeLife): void => shelf.setItem(LIFE, JSON.stringify(life))
/** Stores what the player carries, unchecked. `loadCarry` checks it later. */
export const storeThings = (shelf: Shelf, carry: object): void => shelf.setItem('maze.carry', JSON.stringify(carry))

const BEST = 'maze.best'
const BestShape = record({ minutes: or(count, 0), districts: or(count, 0), far: or(count, 0), walked: or(count, 0) })
export type MazeBest = Read<typeof BestShape>

/** Stores the best values so far. They can come from different visits. */
export function storeBest(shelf: Shelf, visit: MazeBest): void {
  const before = readAs(BestShape, readRecord(shelf, BEST)) ?? visit
  const best = {
    minutes: Math.max(before.minutes, visit.minutes),
    districts: Math.max(before.districts, visit.districts),
    far: Math.max(before.far, visit.far),
    walked: Math.max(before.walked, visit.walked),
  }
  shelf.setItem(BEST, JSON.stringify(best))
}
