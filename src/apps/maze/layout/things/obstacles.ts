// Places pools, hurdles and teleporters in a room, and a secret place behind its wall.
import { hasWallsBeside, insideOf, openFor, ringOf } from '../ground/carve.ts'
import { cellKey, DIRECTIONS, type Grid, keyX, keyY, toWorld } from '../ground/grid.ts'
import { districtHurdle, districtPool, districtSecret, districtTeleport, type PoolRule } from '../rules/structures.ts'
import type { HurdlePlace, MazeRoom, PoolPlace, SecretPlace, TeleportPlace } from '../types.ts'
import type { Places } from './places.ts'

/** Places a pool that crosses the whole room, if the district has one. It never ends at a doorway. */
export function layPool(grid: Grid, places: Places, room: MazeRoom): PoolPlace[] {
  const rule = districtPool(room.d)
  const { width, depth } = insideOf(room)
  if (!rule || width < 3 || depth < 3) return []
  const lines = (rule.across ? width : depth) - 2
  for (let k = 0; k < lines; k++) {
    const cells = poolLine(room, rule, 1 + ((Math.floor(rule.line * lines) + k) % lines))
    const before = cells[0]
    const after = cells.at(-1)
    if (!before || !after || grid.isOpen(...before) || grid.isOpen(...after)) continue
    return fillPool(grid, places, room, rule, cells.slice(1, -1))
  }
  return []
}

/** The cells of a line across the room, with the two cells of its wall at the ends. */
function poolLine({ x0, y0, x1, y1 }: MazeRoom, { across }: PoolRule, at: number): [number, number][] {
  const length = across ? y1 - y0 + 1 : x1 - x0 + 1
  return Array.from({ length }, (_, i) => (across ? [x0 + 1 + at, y0 + i] : [x0 + i, y0 + 1 + at]))
}

function fillPool(grid: Grid, places: Places, room: MazeRoom, rule: PoolRule, cells: [number, number][]): PoolPlace[] {
  const { kind, across } = rule
  const plank = kind === 'drop' ? Math.min(cells.length - 1, Math.floor(rule.bridge * cells.length)) : -1
  return cells.map(([gx, gy], i) => {
    const bridge = i === plank
    grid.mark(gx, gy, { pool: kind, ...(bridge && { bridge }) })
    places.reserved.add(cellKey(gx, gy))
    const at = { x: toWorld(gx), z: toWorld(gy), lift: grid.at(gx, gy).lift }
    return { height: room.d.height, gx, gy, ...at, kind, bridge, across }
  })
}

/** Moves the place where players start, if there is a pool in that cell. */
export function besidePool(grid: Grid, room: MazeRoom): MazeRoom {
  const { pool } = grid.at(room.ox, room.oy)
  if (!pool) return room
  // The cells on both sides of a pool are dry, so this cell has a dry neighbour.
  const dry = DIRECTIONS.find(([dx, dy]) => {
    const cell = grid.at(room.ox + dx, room.oy + dy)
    return !cell.wall && !cell.pool
  })
  return dry ? { ...room, ox: room.ox + dry[0], oy: room.oy + dry[1] } : room
}

/** Lays rubble or a low wall to jump over, but never in front of a doorway or a plank. */
export function layHurdle(grid: Grid, places: Places, room: MazeRoom): HurdlePlace | null {
  const rule = districtHurdle(room.d)
  const { width, depth } = insideOf(room)
  if (!rule || width < 2 || depth < 2) return null
  const key = places.cellFrom(
    room,
    rule.u,
    rule.v,
    (gx, gy) => places.isFree(room, gx, gy) && !places.isOnTheWay(room, gx, gy),
  )
  if (key === null) return null
  const { kind, across } = rule
  grid.mark(keyX(key), keyY(key), { hurdle: kind })
  places.reserved.add(key)
  return { ...places.placed(room, key), key, kind, across }
}

/** Carves a secret place behind a wall that people can walk through. */
export function hideAlcove(grid: Grid, room: MazeRoom): SecretPlace | null {
  const rule = districtSecret(room.d)
  if (!rule) return null
  const ring = ringOf(room)
  const first = Math.floor(rule.at * ring.length)
  for (let step = 0; step < ring.length; step++) {
    const wall = ring[(first + step) % ring.length]
    if (!wall || grid.isOpen(wall.gx, wall.gy) || !hasWallsBeside(grid, wall)) continue
    const gx = wall.gx + wall.dx
    const gy = wall.gy + wall.dy
    if (!grid.isRock(gx, gy) || !grid.isAlone(gx, gy, wall.gx, wall.gy)) continue
    openFor(grid, room.d)(gx, gy)
    grid.mark(gx, gy, { alcove: true })
    grid.mark(wall.gx, wall.gy, { secret: true, district: room.d, lift: grid.at(gx, gy).lift })
    const at = { x: toWorld(gx), z: toWorld(gy), lift: grid.at(gx, gy).lift }
    return { height: room.d.height, ...at, key: cellKey(gx, gy), egg: rule.egg, dx: 0 - wall.dx, dy: 0 - wall.dy }
  }
  return null
}

/** How many cells beyond the room to search for dead ends. */
const AROUND = 6

/**
 * Places the two ends of a teleporter, one in the room and one in a dead end of the same district. Returns null if the
 * district has no teleporter, or no place for one.
 */
export function layTeleport(grid: Grid, places: Places, room: MazeRoom): TeleportPlace | null {
  const { d, x0, y0, x1, y1 } = room
  const rule = districtTeleport(d)
  if (!rule) return null
  const ends: number[] = []
  for (let gy = y0 - AROUND; gy <= y1 + AROUND; gy++) {
    for (let gx = x0 - AROUND; gx <= x1 + AROUND; gx++) {
      if (gx >= x0 && gx <= x1 && gy >= y0 && gy <= y1) continue
      const { wall, alcove, district } = grid.at(gx, gy)
      if (!wall && !alcove && district === d && grid.openNeighbours(gx, gy).length === 1) ends.push(cellKey(gx, gy))
    }
  }
  const end = ends[Math.min(ends.length - 1, Math.floor(rule.end * ends.length))]
  const fits = (gx: number, gy: number) => places.isFree(room, gx, gy) && !places.isOnTheWay(room, gx, gy)
  const pad = places.cellFrom(room, rule.room.u, rule.room.v, fits)
  if (end === undefined || pad === null) return null
  places.reserved.add(pad)
  return { height: d.height, room: pad, end }
}
