// People on the pavements beside homes and shops.
import type { Footprint } from '../../sim/grid.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import { onMap } from '../projection.ts'

/** The side of a road tile on which the house stands: 0 north, 1 east, 2 south, 3 west. */
type Side = 0 | 1 | 2 | 3

export interface Walker {
  x: number
  y: number
  readonly side: Side
  /** How far along that side the walker is, 0 to 1 (`s`), and which way they walk (`dir`). */
  s: number
  dir: 1 | -1
  readonly v: number
  readonly speed: number
  a: number
  out: boolean
  /** Seconds until the walker goes home. */
  life: number
  /** Shifts the steps, so that people don't all walk in step. */
  readonly phase: number
}

const isRoad = (road: Uint8Array, x: number, y: number) => onMap(x, y) && road[y * CITY_W + x] === 1

export function newWalker(road: Uint8Array, { x, y, w, h }: Footprint, chance: () => number): Walker | null {
  const beside: [x: number, y: number, side: Side][] = []
  for (let at = 0; at < w; at++) beside.push([x + at, y - 1, 2], [x + at, y + h, 0])
  for (let at = 0; at < h; at++) beside.push([x - 1, y + at, 1], [x + w, y + at, 3])
  const open = beside.filter(([column, row]) => isRoad(road, column, row))
  const spot = open[Math.floor(chance() * open.length)]
  if (!spot) return null
  const [column, row, side] = spot
  return {
    x: column,
    y: row,
    side,
    s: chance(),
    dir: chance() < 0.5 ? 1 : -1,
    v: Math.floor(chance() * 1000),
    speed: 0.22 + 0.14 * chance(),
    a: 0,
    out: false,
    life: 7 + 12 * chance(),
    phase: 4 * chance(),
  }
}

export function moveWalker(walker: Walker, road: Uint8Array, dt: number): void {
  const { x, y, side, dir } = walker
  walker.a = Math.max(0, Math.min(1, walker.a + (walker.out ? -2 : 2) * dt))
  walker.life -= dt
  if (walker.life <= 0) walker.out = true
  walker.s += dir * walker.speed * dt
  if (walker.s >= 0 && walker.s <= 1) return
  const isAlongX = side === 0 || side === 2
  const [nx, ny] = isAlongX ? [x + dir, y] : [x, y + dir]
  const [hx, hy] = isAlongX ? [nx, ny + (side === 0 ? -1 : 1)] : [nx + (side === 1 ? 1 : -1), ny]
  if (isRoad(road, nx, ny) && !isRoad(road, hx, hy)) {
    Object.assign(walker, { x: nx, y: ny })
    walker.s -= dir
  } else {
    walker.dir = dir > 0 ? -1 : 1
    walker.s = Math.max(0, Math.min(1, walker.s))
  }
}
