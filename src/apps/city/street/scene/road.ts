// A tile of street: a slab with pavements, and a roadway that leads to every neighbouring street.
import { type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import type { RoadSurface } from '../../paint/palettes.ts'
import type { ByEra, Era } from '../../sim/rules/calendar.ts'
import { STREET_TILE, type StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import type { Surface } from '../mesh/surfaces.ts'

/** Where the roadway begins and ends across a tile, and how high the slab is. */
const FROM = 0.16
const TO = 0.84
export const ROAD_HEIGHT = 0.14
const PAVED = 0.18
const DASHED = 0.2

const ROADWAYS: ByEra<Surface> = ['earth', 'brick', 'asphalt', 'asphalt']

interface RoadSides {
  readonly north: boolean
  readonly east: boolean
  readonly south: boolean
  readonly west: boolean
}

export function buildStreetRoad(
  builder: StreetMeshBuilder,
  x: number,
  y: number,
  { road, edge, line }: RoadSurface,
  { north, east, south, west }: RoadSides,
  era: Era,
): void {
  const at = (u: number, height: number, v: number) => [(x + u) * STREET_TILE, height, (y + v) * STREET_TILE] as const
  const lay = (u0: number, v0: number, u1: number, v1: number, height: number, rgb: Rgb, glows = false) => {
    const [x0, , z0] = at(u0, 0, v0)
    const [x1, , z1] = at(u1, 0, v1)
    builder.flat(glows ? 'glow' : 'decal', [x0, z0, x1, z1], height, rgb)
  }
  builder.surface = era === 0 ? 'earth' : 'slabs'
  builder.box(at(0, 0, 0), at(1, ROAD_HEIGHT, 1), shadeRgb(edge, 0.9), edge)
  builder.surface = ROADWAYS[era]
  lay(FROM, FROM, TO, TO, PAVED, road)
  if (north) lay(FROM, 0, TO, FROM, PAVED, road)
  if (south) lay(FROM, TO, TO, 1, PAVED, road)
  if (west) lay(0, FROM, FROM, TO, PAVED, road)
  if (east) lay(TO, FROM, 1, TO, PAVED, road)
  if (era === 0) return
  builder.surface = 'plain'
  const dash = shadeRgb(line, 0.85)
  for (const from of [0.1, 0.6]) {
    if (north && south && !east && !west) lay(0.49, from, 0.51, from + 0.25, DASHED, dash, true)
    if (east && west && !north && !south) lay(from, 0.49, from + 0.25, 0.51, DASHED, dash, true)
  }
}
