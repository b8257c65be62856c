// Places the rooms on a square spiral around district 0, so that neighbouring blocks have neighbouring rooms.
import { MIN_ROOM_SIDE, roomSize } from '../rules/district.ts'
import type { MazeDistrict, MazeRoom } from '../types.ts'
import { GRID_CENTRE } from './grid.ts'

/** The distance between the middles of two neighbouring places, in cells. */
const PITCH = 8
/** How many places there are on each side of district 0. */
const RINGS = 24
/** The number of places. Later blocks have no room. */
export const ROOMS_MAX = (2 * RINGS + 1) ** 2

type Place = readonly [x: number, y: number]

/**
 * The places for the rooms, in the order of their blocks. The spiral begins towards the east, then turns south, west
 * and north.
 */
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

/** Whether two areas touch or overlap. */
const touch = (a: Area, b: Area): boolean =>
  a.x0 <= b.x1 + 1 && b.x0 <= a.x1 + 1 && a.y0 <= b.y1 + 1 && b.y0 <= a.y1 + 1

const keyOf = ([x, y]: Place): number => 100 * x + y

const ROUND = [-1, 0, 1].flatMap((x) => [-1, 0, 1].map((y): Place => [x, y])).filter(([x, y]) => x !== 0 || y !== 0)

/**
 * Returns a function that places the room of a district. Call it in order of height. A room that is too large for its
 * place is made smaller. Neighbours without a room yet are assumed to get the smallest one, so that existing rooms
 * never change when the chain grows.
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
