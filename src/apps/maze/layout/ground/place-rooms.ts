// Where the rooms lie: on a square spiral around Genesis, one place for each height, so that neighbours in the chain are
// neighbours in the maze.
import { MIN_ROOM_SIDE, roomSize } from '../rules/district.ts'
import type { MazeDistrict, MazeRoom } from '../types.ts'
import { GRID_CENTRE } from './grid.ts'

/** Cells from the middle of one place to the next. */
const PITCH = 8
/** How many places fit into the grid on each side of Genesis. */
const RINGS = 24
/** How many blocks have a room at most; the blocks after them have none. */
export const ROOMS_MAX = (2 * RINGS + 1) ** 2

type Place = readonly [x: number, y: number]

/** The places in the order of their blocks: from Genesis to the east, then south, west and north. */
const PLACES: readonly Place[] = spiral()

function spiral(): Place[] {
  const places: Place[] = [[0, 0]]
  let x = 0
  let y = 0
  let dx = 1
  let dy = 0
  for (let side = 1; places.length < ROOMS_MAX; side++) {
    for (let turn = 0; turn < 2; turn++) {
      for (let step = 0; step < side; step++) {
        x += dx
        y += dy
        places.push([x, y])
      }
      ;[dx, dy] = [-dy, dx]
    }
  }
  return places.slice(0, ROOMS_MAX)
}

type Area = Pick<MazeRoom, 'x0' | 'y0' | 'x1' | 'y1'>

function areaAt([x, y]: Place, w: number, h: number): Area {
  const cx = GRID_CENTRE + PITCH * x
  const cy = GRID_CENTRE + PITCH * y
  const aside = (w - 1) / 2
  const up = (h - 1) / 2
  return { x0: cx - aside, y0: cy - up, x1: cx + aside, y1: cy + up }
}

/** Whether there is no cell of rock between two areas. */
const touch = (a: Area, b: Area): boolean =>
  a.x0 <= b.x1 + 1 && b.x0 <= a.x1 + 1 && a.y0 <= b.y1 + 1 && b.y0 <= a.y1 + 1

const keyOf = ([x, y]: Place): number => 100 * x + y

const ROUND = [-1, 0, 1].flatMap((x) => [-1, 0, 1].map((y): Place => [x, y])).filter(([x, y]) => x !== 0 || y !== 0)

/**
 * Returns a function that places the room of a district; call it in order of height. A room that is too large for its
 * place loses two cells of its longer side at a time. A neighbour whose room is still to come counts as the smallest
 * room, so that rooms stay as they are while the chain grows.
 */
export function roomPlacer(): (district: MazeDistrict) => MazeRoom | null {
  const placed = new Map<number, Area>()
  return (d) => {
    const place = PLACES[d.height]
    if (!place) return null
    const around = ROUND.map(([dx, dy]): Area => {
      const next: Place = [place[0] + dx, place[1] + dy]
      return placed.get(keyOf(next)) ?? areaAt(next, MIN_ROOM_SIDE, MIN_ROOM_SIDE)
    })
    let { w, h } = roomSize(d)
    while (Math.max(w, h) > MIN_ROOM_SIDE && around.some((area) => touch(area, areaAt(place, w, h)))) {
      if (w >= h) w -= 2
      else h -= 2
    }
    const area = areaAt(place, w, h)
    placed.set(keyOf(place), area)
    return { d, ...area, ox: GRID_CENTRE + PITCH * place[0], oy: GRID_CENTRE + PITCH * place[1] }
  }
}
