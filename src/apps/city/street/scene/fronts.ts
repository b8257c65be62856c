// Towards the street a house has a door: homes with steps and a path, shops with their windows, works with a gate.

import { onMap } from '../../map/projection.ts'
import { cellHash, hexRgb, type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { zoneLotOf } from '../../paint/drawings/zone-buildings.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { dullColour } from '../mesh/colours.ts'
import { type Point3, STREET_TILE, type StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import type { MeshIsoPen, Side } from '../mesh/mesh-pen.ts'
import type { Surface } from '../mesh/surfaces.ts'
import type { Site } from './ground.ts'

/** Walls lower than this have no room for a door, and shorter ones none for a shop. */
const [LEAST_HIGH, LEAST_LONG] = [2.4, 3]

/** A wall from its left end, as seen from the street. */
interface Wall {
  readonly builder: StreetMeshBuilder
  readonly long: number
  readonly high: number
  /** To the lot's edge. */
  readonly yard: number
  readonly worn: (rgb: Rgb) => Rgb
  readonly hash: number
  /** A light house: its drawing has hardly a window. */
  readonly isLow: boolean
  readonly at: (along: number, up: number, out: number) => Point3
}

interface BodySide extends Pick<Wall, 'long' | 'yard' | 'at'> {
  readonly side: Side
  /** A street runs along it. */
  readonly open: boolean
}

type Sheet = readonly [from: number, to: number, low: number, high: number, out: number]

function board(
  wall: Wall,
  [from, to, low, high, out]: Sheet,
  rgb: Rgb,
  surface: Surface = 'plain',
  glows = false,
): void {
  const { builder, at, worn } = wall
  builder.surface = surface
  const corners = [at(from, low, out), at(to, low, out), at(to, high, out), at(from, high, out)] as const
  builder.quad(glows ? 'glow' : 'decal', ...corners, glows ? rgb : worn(rgb))
}

function block({ builder, at, worn }: Wall, from: Point3, to: Point3, rgb: Rgb, surface: Surface = 'plain'): void {
  builder.surface = surface
  builder.box(at(...from), at(...to), worn(rgb), worn(shadeRgb(rgb, 1.12)))
}

const oneOf = (list: readonly Rgb[], hash: number): Rgb => list[hash % list.length] ?? [90, 70, 60]
const DOORS = ['#6a3a2c', '#2f4a5c', '#3f5a3c', '#7a2f34', '#4a4038', '#c9a24a'].map(hexRgb)
const SIGNS = ['#a83a34', '#2f5f8a', '#3f7a52', '#c08a2c', '#5a4a7a', '#34383f', '#c8603a'].map(hexRgb)
const SHOP_BLUE = hexRgb('#4287f5')
const [FRAME, STONE, PATH] = [hexRgb('#e6dfce'), hexRgb('#b9b2a4'), hexRgb('#c4baa6')]
const [GLASS, LAMP, GATE] = [hexRgb('#3c4a58'), hexRgb('#ffe2a0'), hexRgb('#8f979c')]

function door(wall: Wall, middle: number, wide: number, high: number, out = 0.06): void {
  const half = wide / 2
  board(wall, [middle - half - 0.16, middle + half + 0.16, 0.2, high + 0.18, out], FRAME)
  board(wall, [middle - half, middle + half, 0.2, high, out + 0.02], oneOf(DOORS, wall.hash), 'boards')
  board(wall, [middle - half + 0.15, middle + half - 0.15, high * 0.58, high - 0.2, out + 0.04], GLASS, 'window')
  block(wall, [middle - half - 0.3, 0, 0], [middle + half + 0.3, 0.2, 0.6], STONE, 'slabs')
}

/** Lies on the lawn from the steps to the pavement. */
function path({ builder, at, yard, worn }: Wall, middle: number, wide: number): void {
  if (yard < 0.8) return
  const half = wide / 2
  builder.surface = 'slabs'
  const corners = [
    at(middle - half, 0.02, yard),
    at(middle + half, 0.02, yard),
    at(middle + half, 0.02, 0),
    at(middle - half, 0.02, 0),
  ] as const
  builder.quad('decal', ...corners, worn(PATH))
}

function home(wall: Wall): void {
  // A cottage has its door where the map shows it.
  const middle = wall.isLow ? DOOR_AT : wall.long * (0.36 + (wall.hash % 3) * 0.14)
  path(wall, middle, 1.4)
  door(wall, middle, 1.05, 2.25)
  // An apartment house keeps the rain off.
  if (wall.high > 5) block(wall, [middle - 1.1, 2.5, 0], [middle + 1.1, 2.68, 1.1], oneOf(SIGNS, wall.hash >>> 4))
}

/** Where low houses have their door and their window, from the left end of a wall. */
const [DOOR_AT, WINDOW_AT] = [3.6, 6.1]

/** The other windows of a house that the map shows from one side only. */
function cottageWindows(wall: Wall, hasDoor: boolean): void {
  const places = [1.3, ...(hasDoor ? [] : [DOOR_AT]), WINDOW_AT, ...(wall.long > 9.5 ? [8.6] : [])]
  for (const [k, middle] of places.entries()) {
    if (middle + 0.8 > wall.long) continue
    const isLit = ((wall.hash >>> (2 * k)) & 3) === 0
    board(wall, [middle - 0.62, middle + 0.62, 0.95, 2.3, 0.07], isLit ? LAMP : GLASS, 'window', isLit)
    block(wall, [middle - 0.72, 0.84, 0], [middle + 0.72, 0.95, 0.14], FRAME)
  }
}

function shop(wall: Wall): void {
  const { long, high, hash } = wall
  const [from, to] = [0.35, long - 0.35]
  // Small shops are blue, as their zone is.
  const sign = wall.isLow ? SHOP_BLUE : oneOf(SIGNS, hash >>> 3)
  const top = Math.min(2.3, high - 0.7)
  board(wall, [from - 0.15, to + 0.15, 0, top + 0.2, 0.06], shadeRgb(sign, 0.8), 'boards')
  const bays = Math.max(3, Math.round((to - from) / 2))
  const bay = (to - from) / bays
  const entrance = 1 + (hash % (bays - 2))
  for (let k = 0; k < bays; k++) {
    const left = from + k * bay
    if (k === entrance) {
      door(wall, left + bay / 2, Math.min(1.2, bay - 0.4), top - 0.1, 0.08)
      continue
    }
    const isLit = ((hash >>> k) & 3) !== 0
    board(wall, [left + 0.08, left + bay - 0.08, 0.5, top, 0.08], isLit ? LAMP : GLASS, 'window', isLit)
  }
  block(wall, [from - 0.15, top + 0.1, 0], [to + 0.15, top + 0.7, 0.25], sign)
  if (hash % 3 || wall.isLow) awning(wall, [from, to], top + 0.08, sign)
}

/** Striped, over the pavement. */
function awning({ builder, at, worn }: Wall, [from, to]: readonly [number, number], high: number, colour: Rgb): void {
  const stripes = Math.max(4, Math.round((to - from) / 0.7))
  const wide = (to - from) / stripes
  builder.surface = 'plain'
  for (let k = 0; k < stripes; k++) {
    const [a, b] = [from + k * wide, from + (k + 1) * wide]
    const corners = [at(a, high - 0.5, 1.15), at(b, high - 0.5, 1.15), at(b, high, 0.2), at(a, high, 0.2)] as const
    builder.quad('solid', ...corners, worn(k % 2 ? [240, 234, 220] : colour))
  }
}

function works(wall: Wall): void {
  const { long, high, hash } = wall
  const middle = long / 2
  const half = Math.min(1.8, long / 4)
  const top = Math.min(3.2, high - 0.4)
  path(wall, middle, 2 * half)
  board(wall, [middle - half - 0.2, middle + half + 0.2, 0, top + 0.2, 0.06], shadeRgb(GATE, 0.6))
  board(wall, [middle - half, middle + half, 0, top, 0.08], hash % 2 ? GATE : oneOf(DOORS, hash >>> 2), 'boards')
  if (long > 8) door(wall, middle + half + 1.6, 1, Math.min(2.2, top))
}

/** Of a wall that the drawing left bare: in rows, but not where the door is. */
function bareWindows(wall: Wall, hasDoor: boolean): void {
  const { long, high, hash } = wall
  const many = Math.floor((long - 1) / 2.6)
  const rows = Math.min(3, Math.floor((high - 0.6) / 2.6))
  for (let row = 0; row < rows; row++)
    for (let k = 0; k < many; k++) {
      const middle = long / 2 + (k - (many - 1) / 2) * 2.6
      if (hasDoor && row === 0 && Math.abs(middle - long / 2) < 2.4) continue
      const [foot, isLit] = [0.9 + row * 2.6, ((hash >>> (k + 3 * row)) & 3) === 0]
      board(wall, [middle - 0.6, middle + 0.6, foot, foot + 1.6, 0.05], isLit ? LAMP : GLASS, 'window', isLit)
    }
}

/** Wide, with steps before it. */
function hall(wall: Wall): void {
  const middle = wall.long / 2
  const top = Math.min(2.7, wall.high - 0.4)
  path(wall, middle, 3)
  for (const [step, out] of [1.5, 1.05, 0.6].entries())
    block(
      wall,
      [middle - 1.5 - out * 0.4, 0.1 * step, 0],
      [middle + 1.5 + out * 0.4, 0.1 * (step + 1), out],
      STONE,
      'slabs',
    )
  door(wall, middle, 2, top)
}

const FRONTS = { R: home, C: shop, I: works } as const

/** On each side of a building's body that has a street before it. */
export function addFronts({ state, builder }: Site, building: CityBuilding, drawn: MeshIsoPen): void {
  const { body, glazed } = drawn
  if (!body || body.high < LEAST_HIGH || building.state === 'rubble' || building.state === 'up') return
  const { id, x, y, w, h, art } = building
  const {
    foot: [x0, z0, x1, z1],
    high,
  } = body
  const [left, top, right, bottom] = [x, y, x + w, y + h].map((tile) => tile * STREET_TILE) as [
    ...[number, number, number, number],
  ]
  const zone = zoneLotOf(art)
  const front = zone ? FRONTS[zone.zone] : hall
  const isLow = zone?.density === 1
  const isStreet = (column: number, row: number) => onMap(column, row) && state.road[row * CITY_W + column] === 1
  const [middleX, middleY] = [x + Math.floor(w / 2), y + Math.floor(h / 2)]
  const sides: readonly BodySide[] = [
    {
      side: 'south',
      open: isStreet(middleX, y + h),
      long: x1 - x0,
      yard: bottom - z1,
      at: (a, up, out) => [x0 + a, up, z1 + out],
    },
    {
      side: 'east',
      open: isStreet(x + w, middleY),
      long: z1 - z0,
      yard: right - x1,
      at: (a, up, out) => [x1 + out, up, z1 - a],
    },
    {
      side: 'north',
      open: isStreet(middleX, y - 1),
      long: x1 - x0,
      yard: z0 - top,
      at: (a, up, out) => [x1 - a, up, z0 - out],
    },
    {
      side: 'west',
      open: isStreet(x - 1, middleY),
      long: z1 - z0,
      yard: x0 - left,
      at: (a, up, out) => [x0 - out, up, z0 + a],
    },
  ]
  const worn = building.state === 'empty' ? dullColour : (rgb: Rgb) => rgb
  for (const [index, { side, open, long, yard, at }] of sides.entries()) {
    if (long < LEAST_LONG) continue
    const wall: Wall = { builder, long, high, yard, at, worn, isLow, hash: cellHash(id, index, 61) }
    const hasOwnDoor = front === hall && side === 'south' && drawn.hasDoor
    // The map shows a cottage's door on its south side, whether there is a street or not.
    const hasDoor = open || (isLow && side === 'south')
    if (hasDoor && !hasOwnDoor) front(wall)
    if (isLow && zone.zone !== 'C') cottageWindows(wall, hasDoor)
    else if (!glazed.has(side) && !hasOwnDoor && (!open || front !== shop)) bareWindows(wall, open)
  }
}
