// Where the trees of a yard stand: in the same places on the map and in the streets.
import { cellHash } from '../../map/sprites/colours.ts'

interface TreeSpot {
  readonly u: number
  readonly v: number
  readonly hash: number
}

export const treeSpots = (w: number, h: number, count: number): TreeSpot[] =>
  Array.from({ length: count }, (_, k) => {
    const hash = cellHash(k, 7 * w + h, 21)
    return { hash, u: 0.2 + ((hash % 60) / 100) * w, v: 0.2 + (((hash >>> 8) % 60) / 100) * h }
  })
