// Which edges of the map the roads reach, and which buildings have a road nearby.
import { anyIn, type Footprint, grown, NEIGHBORS } from '../grid.ts'
import { CITY_CELLS, CITY_H, CITY_W, SEAT_RECT } from '../rules/map.ts'
import { ROAD_REACH } from '../rules/tuning.ts'
import type { CityState } from '../state.ts'
import { whileSame } from './while-same.ts'

const queue = new Uint16Array(CITY_CELLS)
const seen = new Uint8Array(CITY_CELLS)

/** How many of the map's four edges the town hall's roads reach. */
export const countRoadWays = ({ road }: CityState): number => waysOf(road)

const waysOf = whileSame((road) => {
  seen.fill(0)
  let end = 0
  const reach = (cell: number) => {
    if (seen[cell] || !road[cell]) return
    seen[cell] = 1
    queue[end++] = cell
  }
  const { left, top, right, bottom } = grown(SEAT_RECT, 1)
  for (let y = top; y <= bottom; y++) for (let x = left; x <= right; x++) reach(y * CITY_W + x)
  let edges = 0
  for (let at = 0; at < end; at++) {
    const cell = queue[at] ?? 0
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    if (y === 0) edges |= 1
    if (x === CITY_W - 1) edges |= 2
    if (y === CITY_H - 1) edges |= 4
    if (x === 0) edges |= 8
    for (let side = cell * 4; side < cell * 4 + 4; side++) {
      const next = NEIGHBORS[side] ?? -1
      if (next >= 0) reach(next)
    }
  }
  return (edges & 1) + ((edges >> 1) & 1) + ((edges >> 2) & 1) + (edges >> 3)
})

/** Whether there is a road in the footprint, or within `reach` cells of it. */
export const roadWithin = ({ road }: CityState, footprint: Footprint, reach = ROAD_REACH): boolean =>
  anyIn(road, grown(footprint, reach))

/** Returns the nearest road cell around a footprint, or -1 if there is no road within `ROAD_REACH` cells. */
export function nearestRoad({ road }: CityState, { x, y, w, h }: Footprint): number {
  for (let away = 1; away <= ROAD_REACH; away++) {
    const left = x - away
    const right = x + w - 1 + away
    const top = y - away
    const bottom = y + h - 1 + away
    for (let row = Math.max(0, top); row <= Math.min(CITY_H - 1, bottom); row++) {
      const step = row === top || row === bottom ? 1 : right - left
      for (let column = left; column <= right; column += step)
        if (column >= 0 && column < CITY_W && road[row * CITY_W + column]) return row * CITY_W + column
    }
  }
  return -1
}
