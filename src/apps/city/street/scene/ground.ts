// The ground under a city's streets: lawns and yards, water with its banks, landfill, cliffs, rocks.
import { type GroundLook, type GroundLooks, groundLooksFor } from '../../map/ground/looks.ts'
import { ROAD_STYLES } from '../../map/ground/tile-pictures.ts'
import { onMap } from '../../map/projection.ts'
import { cellHash, hexRgb, mixRgb, type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { civicYardColour } from '../../paint/drawings/civic/civic.ts'
import { YARD_GRASS, YARD_PAVING } from '../../paint/drawings/civic/pieces.ts'
import { zoneBuildingLook, zoneLotOf } from '../../paint/drawings/zone-buildings.ts'
import { GROUND_COVERS, ROAD_SURFACES } from '../../paint/palettes.ts'
import { zoneTint } from '../../paint/zone-tints.ts'
import { findBuilding } from '../../sim/buildings.ts'
import type { CityPlot } from '../../sim/ground/plot.ts'
import { CITY_H, CITY_W, TERRAIN_CLIFF, TERRAIN_ROCK, TERRAIN_TREES, TERRAIN_WATER } from '../../sim/rules/map.ts'
import { ZONE_LANDFILL } from '../../sim/rules/zones.ts'
import type { CityBuilding, CityState } from '../../sim/state.ts'
import { STREET_TILE, type StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import type { Surface } from '../mesh/surfaces.ts'
import { civicArt } from './art.ts'
import { type Obstacles, STREET_SIZE } from './obstacles.ts'
import { buildStreetRoad } from './road.ts'
import type { PlantTree } from './trees.ts'

/** How far the land goes on beyond the city. */
const MARGIN = 220
const BED = -1.6
const SHORE = hexRgb('#cdb68a')
const RUBBLE_YARD = hexRgb('#8a857a')

export interface Site {
  readonly state: CityState
  readonly builder: StreetMeshBuilder
  readonly obstacles: Obstacles
  readonly plant: PlantTree
}

const SURFACE_OF: Readonly<Record<GroundLook, Surface>> = {
  grass: 'lawn',
  lush: 'lawn',
  dry: 'earth',
  sand: 'earth',
  snow: 'plain',
  mud: 'earth',
}
const isGreen = ([r, g, b]: Rgb) => g > r && g > 1.2 * b

/** Calls back for every tile, row by row. */
function eachTile(visit: (x: number, y: number, cell: number) => void): void {
  for (let y = 0; y < CITY_H; y++) for (let x = 0; x < CITY_W; x++) visit(x, y, y * CITY_W + x)
}

/** The colour of a building's yard. If the land is not green, a yard that would be a lawn has the land's colour. */
const yardOn = (land: Rgb) => (building: CityBuilding) => {
  const yard = ownYard(building)
  return isGreen(yard) && !isGreen(land) ? land : yard
}

function ownYard(building: CityBuilding): Rgb {
  if (building.state === 'rubble') return RUBBLE_YARD
  const zone = zoneLotOf(building.art)
  if (zone) return zoneBuildingLook(zone).yard
  return building.kind === 'seat' ? YARD_GRASS : (civicYardColour(civicArt(building).kind) ?? YARD_PAVING)
}

interface GroundColours {
  readonly main: Rgb
  readonly alt: Rgb
  readonly altShare: number
  readonly shore: Rgb
  readonly hasShore: boolean
}

function coloursOf({ ground, alt, altShare, shore }: GroundLooks): GroundColours {
  const main = GROUND_COVERS[ground].base
  const other = GROUND_COVERS[alt].base
  return { main, alt: other, altShare, shore: shore ? GROUND_COVERS[shore].base : SHORE, hasShore: shore !== undefined }
}

export function buildGround({ state, builder, obstacles }: Site, plot: CityPlot): void {
  const { terrain, road, zone, fill, bld, era, buildings } = state
  const colours = coloursOf(groundLooksFor(plot))
  const yardOf = yardOn(colours.main)
  const yards = new Map(buildings.map((building) => [building.id, yardOf(building)]))
  const surface = ROAD_SURFACES[ROAD_STYLES[era]]
  const isWater = (x: number, y: number) => onMap(x, y) && terrain[y * CITY_W + x] === TERRAIN_WATER
  const isRoad = (x: number, y: number) => onMap(x, y) && road[y * CITY_W + x] === 1
  const land = SURFACE_OF[groundLooksFor(plot).ground]
  builder.surface = land
  // Lay this land only around the city. Within the city, it would cover the water, which lies lower.
  const start = -MARGIN
  const end = STREET_SIZE + MARGIN
  const size = STREET_SIZE
  for (const strip of [
    [start, start, end, 0],
    [start, size, end, end],
    [start, 0, 0, size],
    [size, 0, end, size],
  ] as const)
    builder.flat('solid', strip, -0.02, shadeRgb(colours.main, 0.94))

  eachTile((x, y, cell) => {
    const left = x * STREET_TILE
    const top = y * STREET_TILE
    const tile = [left, top, left + STREET_TILE, top + STREET_TILE] as const
    if (terrain[cell] === TERRAIN_WATER) {
      obstacles.add(tile)
      buildBed(builder, tile, colours.shore, (dx, dy) => onMap(x + dx, y + dy) && !isWater(x + dx, y + dy))
      return
    }
    const yard = yards.get(bld[cell] ?? 0)
    builder.surface = !yard || yard === colours.main ? land : isGreen(yard) ? 'lawn' : 'slabs'
    const isShore =
      colours.hasShore && (isWater(x, y - 1) || isWater(x + 1, y) || isWater(x, y + 1) || isWater(x - 1, y))
    builder.flat('solid', tile, 0, yard ?? openGround(colours, x, y, isShore, zone[cell] ?? 0, road[cell] === 1))
    if (road[cell]) {
      const ways = { north: isRoad(x, y - 1), east: isRoad(x + 1, y), south: isRoad(x, y + 1), west: isRoad(x - 1, y) }
      buildStreetRoad(builder, x, y, surface, ways, era)
    }
    const full = fill[cell] ?? 0
    if (zone[cell] === ZONE_LANDFILL && !bld[cell] && full > 0)
      builder.cone([left + 5, 0, top + 5], 4.8, 0.4 + (full / 255) * 3.2, [124, 96, 62], 7)
  })
}

function openGround(
  { main, alt, altShare, shore }: GroundColours,
  x: number,
  y: number,
  isShore: boolean,
  zone: number,
  isRoad: boolean,
): Rgb {
  const hash = cellHash(x, y, 1)
  const land = isShore ? shore : hash % 100 < altShare * 100 ? mixRgb(main, alt, 0.6) : main
  const shaded = shadeRgb(land, 0.96 + (hash % 9) / 100)
  if (zone === ZONE_LANDFILL) return mixRgb(shaded, zoneTint(zone), 0.55)
  return zone && !isRoad ? mixRgb(shaded, zoneTint(zone), 0.22) : shaded
}

/** The bottom of a water tile, and a bank wherever land begins. */
function buildBed(
  builder: StreetMeshBuilder,
  [x0, z0, x1, z1]: readonly [number, number, number, number],
  shore: Rgb,
  isLand: (dx: number, dy: number) => boolean,
): void {
  builder.surface = 'earth'
  builder.flat('solid', [x0, z0, x1, z1], BED, shadeRgb(shore, 0.7))
  const bank = (ax: number, az: number, bx: number, bz: number, k: number) =>
    builder.quad('solid', [ax, BED, az], [bx, BED, bz], [bx, 0, bz], [ax, 0, az], shadeRgb(shore, k))
  if (isLand(0, -1)) bank(x0, z0, x1, z0, 1)
  if (isLand(0, 1)) bank(x1, z1, x0, z1, 0.9)
  if (isLand(-1, 0)) bank(x0, z1, x0, z0, 0.85)
  if (isLand(1, 0)) bank(x1, z0, x1, z1, 0.95)
}

/** What grows or lies on land where nobody has built. */
export function buildNature({ state, builder, obstacles, plant }: Site, plot: CityPlot): void {
  const { trees } = groundLooksFor(plot)
  eachTile((x, y, cell) => {
    if (state.bld[cell] || state.road[cell]) return
    const hash = cellHash(x, y, 2)
    const left = x * STREET_TILE
    const top = y * STREET_TILE
    const ground = state.terrain[cell]
    builder.surface = 'earth'
    if (ground === TERRAIN_CLIFF) {
      const far = [left + STREET_TILE, top + STREET_TILE] as const
      builder.box([left, 0, top], [far[0], 4 + (hash % 4), far[1]], [128, 118, 104], [146, 136, 116])
      obstacles.add([left, top, ...far])
    } else if (ground === TERRAIN_ROCK) {
      const r = 0.9 + (hash % 5) * 0.25
      const px = left + 5 + (((hash >>> 5) % 5) - 2) * 0.8
      const pz = top + 5 + (((hash >>> 9) % 5) - 2) * 0.8
      builder.ball([px, r * 0.45, pz], r, [124, 126, 130], { segments: 6, stretch: 0.7 })
      obstacles.addRound(px, pz, r)
    } else if (ground === TERRAIN_TREES) {
      const kind = trees[(hash >>> 4) % trees.length] ?? 'broad'
      for (let j = 0; j < (hash % 3 === 0 ? 2 : 1); j++) {
        const t = cellHash(x * 7 + j, y * 13 + j, 9)
        plant(kind, left + 2 + (t % 60) / 10, top + 2 + ((t >>> 8) % 60) / 10, t)
      }
    }
  })
}

/** The building on a tile. */
export const buildingOn = (state: CityState, x: number, y: number): CityBuilding | undefined =>
  onMap(x, y) ? findBuilding(state, state.bld[y * CITY_W + x] ?? 0) : undefined
