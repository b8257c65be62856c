// Places barrels, crates, decor and loot.
import { hashUnit } from '#common/seeded.ts'
import { blockExtras, blockLoot } from '#games/draws/loot.ts'
import { blockSupplies } from '#games/draws/supplies.ts'
import { insideOf } from '../ground/carve.ts'
import { cellKey, DIRECTIONS, type Grid, keyX, keyY, toWorld } from '../ground/grid.ts'
import { type DecorItem, districtDecor } from '../rules/decor.ts'
import type { DecorPlace, LootPlace, MazeRoom, PropPlace, WallSpot } from '../types.ts'
import type { Places } from './places.ts'

const PROPS_FROM = 5

export function layProps(places: Places, room: MazeRoom, props: Map<number, PropPlace>): void {
  const { d, x0, y0, x1, y1 } = room
  const { hash, height } = d
  const { width, depth } = insideOf(room)
  if (!hash || height < PROPS_FROM || width < 3 || depth < 3) return
  const draw = (name: string) => hashUnit(hash, `props-1/${name}`)
  const put = (kind: PropPlace['kind'], gx: number, gy: number, jitter: number) => {
    const key = cellKey(gx, gy)
    if (props.has(key) || !places.isFree(room, gx, gy)) return
    const at = places.placed(room, key)
    const x = at.x + (draw(`${gx},${gy}/x`) - 0.5) * jitter
    const z = at.z + (draw(`${gx},${gy}/z`) - 0.5) * jitter
    props.set(key, { ...at, x, z, key, kind })
  }
  const barrels = Number(draw('barrel') < 0.4) + Number(draw('barrel-2') < 0.15)
  for (let i = 0; i < barrels; i++) {
    const u = draw(`barrel/${i}/u`)
    const v = draw(`barrel/${i}/v`)
    put('barrel', x0 + 1 + Math.floor(u * width), y0 + 1 + Math.floor(v * depth), 4)
  }
  if (draw('crate') < 0.33) {
    const corner = Math.floor(draw('crate/corner') * 4)
    put('crate', corner % 2 === 1 ? x1 - 1 : x0 + 1, corner < 2 ? y0 + 1 : y1 - 1, 2)
  }
}

/**
 * The distance from the middle of a cell to the pictures and furniture at its wall, and to the middle of the circle
 * that players can't enter there, in units.
 */
const HUNG_OUT = 4.92
const LEANS_OUT = HUNG_OUT - 0.6

/** Places the decor of a room. The list contains null for each item without a free place. */
export function layDecor(
  grid: Grid,
  places: Places,
  room: MazeRoom,
  props: ReadonlyMap<number, PropPlace>,
): (DecorPlace | null)[] {
  return districtDecor(room.d).map((item) => {
    const needsWall = item.hang === 'wall' || item.hang === 'against'
    const [u, v] = item.corner ? [item.u < 0.5 ? 0 : 0.999, item.v < 0.5 ? 0 : 0.999] : [item.u, item.v]
    const key = places.cellFrom(
      room,
      u,
      v,
      (gx, gy) =>
        places.isFree(room, gx, gy) &&
        !props.has(cellKey(gx, gy)) &&
        (!needsWall || wallFor(grid, places, gx, gy) !== null),
    )
    if (key === null) return null
    const spot = needsWall ? wallFor(grid, places, keyX(key), keyY(key)) : null
    places.reserved.add(key)
    if (spot) places.take(spot)
    const { id, sprite, hang, tall, monument = false } = item
    const at = places.placed(room, key)
    return { ...at, id, key, sprite, hang, tall, monument, spot, solid: item.solid ? circleOf(item, at, spot) : null }
  })
}

function wallFor(grid: Grid, places: Places, gx: number, gy: number): WallSpot | null {
  if (places.torchlit.has(cellKey(gx, gy))) return null
  const wall = DIRECTIONS.find(([dx, dy]) => {
    const cell = grid.at(gx + dx, gy + dy)
    return cell.wall && !cell.secret
  })
  const spot = wall && { gx, gy, dx: wall[0], dy: wall[1] }
  return spot && !places.isTaken(spot) ? spot : null
}

const circleOf = ({ tall }: DecorItem, { x, z }: { x: number; z: number }, spot: WallSpot | null) =>
  spot ? { x: x + spot.dx * LEANS_OUT, z: z + spot.dy * LEANS_OUT, r: 0.8 } : { x, z, r: Math.max(1, tall * 0.3) }

/** How far the loot in a cell is spread out, in units. */
const SPREAD = 5

/**
 * Places the loot of a block in cells that are chosen at random, or in the next free ones. If no cell is free, the loot
 * shares one with something else, but never with a pool or a hurdle.
 */
export function layLoot(
  grid: Grid,
  places: Places,
  room: MazeRoom,
  props: ReadonlyMap<number, PropPlace>,
): LootPlace[] {
  const { d } = room
  const { width, depth } = insideOf(room)
  const off = (share: number, cells: number) => (((share * cells) % 1) - 0.5) * SPREAD
  return [...blockLoot(d), ...blockExtras(d), ...blockSupplies(d)].flatMap((pickup) => {
    const { u, v } = pickup
    const isDry = (gx: number, gy: number) => !grid.at(gx, gy).pool && !grid.at(gx, gy).hurdle
    const key =
      places.cellFrom(room, u, v, (gx, gy) => places.isFree(room, gx, gy) && !props.has(cellKey(gx, gy))) ??
      places.cellFrom(room, u, v, isDry)
    if (key === null) return []
    const { lift } = grid.atKey(key)
    const at = { x: toWorld(keyX(key)) + off(u, width), z: toWorld(keyY(key)) + off(v, depth), lift }
    return [{ height: d.height, ...at, pickup }]
  })
}
