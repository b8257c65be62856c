// Which pictures a tile shows: what lies flat on it, and what stands there.

import { buildingAt } from '../../sim/buildings.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { CITY_W, TERRAIN_CLIFF, TERRAIN_ROCK, TERRAIN_TREES, TERRAIN_WATER } from '../../sim/rules/map.ts'
import { ZONE_LANDFILL } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'
import { onMap } from '../projection.ts'
import { isoSprite, variantCount } from '../sprites/atlas.ts'
import { cellHash } from '../sprites/colours.ts'
import { type IsoSprite, spriteAnchor } from '../sprites/sprite.ts'
import { fringeSprite, growsOver } from './fringe.ts'
import type { GroundLook, GroundLooks } from './looks.ts'

/** A city, and what its ground looks like. */
export interface Land {
  sim: CityState
  looks: GroundLooks
  /** `alt` is 1 where the second ground shows, and `shore` is 1 along the water. */
  alt: Uint8Array
  shore: Uint8Array
  /** 1 on empty zoned tiles, except landfills, that are not joined to a working power station. */
  dark: Uint8Array
}

export interface PlacedSprite {
  sp: IsoSprite
  /** The picture's top left corner, in map pixels. */
  left: number
  top: number
}

/** By era. */
export const ROAD_STYLES = ['dirt', 'brick', 'asphalt', 'modern'] as const

const NORTH = 1
const EAST = 2
const SOUTH = 4
const WEST = 8

/** The sides of a tile on which the neighbour passes the test `counts`, as one bit each. */
function sides(x: number, y: number, counts: (cell: number) => boolean): number {
  const cell = y * CITY_W + x
  return (
    (onMap(x, y - 1) && counts(cell - CITY_W) ? NORTH : 0) |
    (onMap(x + 1, y) && counts(cell + 1) ? EAST : 0) |
    (onMap(x, y + 1) && counts(cell + CITY_W) ? SOUTH : 0) |
    (onMap(x - 1, y) && counts(cell - 1) ? WEST : 0)
  )
}

/**
 * The sides of a tile on which its road continues. A road that runs straight to the map's edge also leads out of it.
 */
export function roadMask({ road }: CityState, x: number, y: number): number {
  const mask = sides(x, y, (cell) => road[cell] === 1)
  const out =
    (!onMap(x, y - 1) && mask & SOUTH ? NORTH : 0) |
    (!onMap(x + 1, y) && mask & WEST ? EAST : 0) |
    (!onMap(x, y + 1) && mask & NORTH ? SOUTH : 0) |
    (!onMap(x - 1, y) && mask & EAST ? WEST : 0)
  return mask | out
}

/** The sides of a tile on which its power line continues, to another line or to a power station. */
export const wireMask = (state: CityState, x: number, y: number): number =>
  sides(x, y, (cell) => {
    if (state.wire[cell] === 1) return true
    const building = buildingAt(state, cell)
    return building !== undefined && CIVIC_BY_KIND.get(building.kind)?.group === 'power'
  })

/**
 * The sides on which a water tile meets land. The north side is left out if a beach or harbour stands there, whose
 * picture already shows a shore.
 */
export function bankMask(state: CityState, x: number, y: number): number {
  const mask = sides(x, y, (cell) => state.terrain[cell] !== TERRAIN_WATER)
  const behind = mask & NORTH ? buildingAt(state, (y - 1) * CITY_W + x) : undefined
  const isOpen =
    behind !== undefined &&
    (behind.kind === 'beach' || behind.kind === 'marina') &&
    behind.state !== 'rubble' &&
    behind.y + behind.h === y
  return isOpen ? mask & ~NORTH : mask
}

function groundLookAt({ looks, alt, shore }: Land, cell: number): GroundLook {
  if (looks.shore && shore[cell]) return looks.shore
  return alt[cell] ? looks.alt : looks.ground
}

const groundSprite = (look: GroundLook, x: number, y: number): IsoSprite =>
  isoSprite(`g-${look}-${cellHash(x, y, 1) % variantCount(`g-${look}-`, 4)}`)

const BESIDE = [
  [NORTH, 0, -1],
  [EAST, 1, 0],
  [SOUTH, 0, 1],
  [WEST, -1, 0],
] as const

/** The picture of a tile's ground, and the edges of neighbouring ground that grows into the tile. */
function groundAt(land: Land, x: number, y: number): IsoSprite[] {
  const own = groundLookAt(land, y * CITY_W + x)
  const pictures = [groundSprite(own, x, y)]
  for (const [side, dx, dy] of BESIDE) {
    const a = x + dx
    const b = y + dy
    const cell = b * CITY_W + a
    if (!onMap(a, b) || land.sim.terrain[cell] === TERRAIN_WATER) continue
    const look = groundLookAt(land, cell)
    if (growsOver(look, own)) pictures.push(fringeSprite(groundSprite(look, x, y), side))
  }
  return pictures
}

/** 0 to 2: how full a landfill tile looks. */
export const fillStage = (fill: number): number => (fill < 85 ? 0 : fill < 170 ? 1 : 2)

/** The pictures that lie flat on a tile, the lowest first. */
export function flatAt(land: Land, x: number, y: number): IsoSprite[] {
  const { sim } = land
  const cell = y * CITY_W + x
  const pictures: IsoSprite[] = []
  if (sim.terrain[cell] === TERRAIN_WATER) {
    const bank = bankMask(sim, x, y)
    if (bank) pictures.push(isoSprite(`bank-${bank}`))
  } else pictures.push(...groundAt(land, x, y))
  const zone = sim.zone[cell] ?? 0
  if (zone && !sim.bld[cell] && !sim.road[cell])
    pictures.push(isoSprite(zone === ZONE_LANDFILL ? `landfill-${fillStage(sim.fill[cell] ?? 0)}` : `zone-${zone}`))
  if (land.dark[cell]) pictures.push(isoSprite('dark'))
  if (sim.road[cell]) pictures.push(isoSprite(`road-${ROAD_STYLES[sim.era] ?? 'dirt'}-${roadMask(sim, x, y)}`))
  return pictures
}

/** What stands on a tile, apart from buildings: a cliff, a rock, trees, a power line. */
export function objectsAt({ sim, looks }: Land, x: number, y: number): PlacedSprite[] {
  const cell = y * CITY_W + x
  const names: string[] = []
  const ground = sim.terrain[cell]
  const hash = cellHash(x, y, 2)
  if (ground === TERRAIN_CLIFF) names.push(`cliff-${hash % variantCount('cliff-', 3)}`)
  else if (ground === TERRAIN_ROCK) names.push(`rock-${hash % variantCount('rock-', 3)}`)
  else if (ground === TERRAIN_TREES) {
    const kind = looks.trees[(hash >>> 4) % looks.trees.length]
    names.push(`tree-${kind}-${(hash >>> 9) % variantCount(`tree-${kind}-`, 3)}`)
  }
  if (sim.wire[cell]) names.push(`wire-${sim.era >= 2 ? 'steel' : 'wood'}-${wireMask(sim, x, y)}`)
  return names.map((name) => {
    const sp = isoSprite(name)
    const { x: left, y: top } = spriteAnchor(sp, x, y)
    return { sp, left, top }
  })
}
