// Makes the ground of a parcel from the parcel's number and its district. The ground is always the same, so it need not
// be stored.
import { type Generator, seededRandom } from '../random.ts'
import {
  CITY_CELLS,
  CITY_H,
  CITY_W,
  TERRAIN_CLIFF,
  TERRAIN_OPEN,
  TERRAIN_ROCK,
  TERRAIN_TREES,
  TERRAIN_WATER,
} from '../rules/map.ts'
import { type DistrictRecord, type LandClass, landClassOf } from './land-class.ts'
import { valueNoise } from './noise.ts'

type Point = readonly [x: number, y: number]

export interface CityPlot {
  /** "<district>.<index>" */
  parcel: string
  land: LandClass
  /** The district's biome or, if it has none, its terrain. */
  biome: string
  w: number
  h: number
  /** The terrain code of each cell. */
  ground: Uint8Array
  /** The roads from the middle of the north, south, west and east edge toward the centre. */
  ways: readonly (readonly Point[])[]
}

/**
 * Heights on a scale of 0 to 1023, and for `trees` how wet the land is. Land lower than `water` is under water, and
 * land higher than `cliff` is a cliff. Most land higher than `rock` is rock, and most land wetter than `trees` has
 * trees.
 */
const LAND_THRESHOLDS: Readonly<Record<LandClass, { water: number; cliff: number; rock: number; trees: number }>> = {
  sunk: { water: 540, cliff: 1024, rock: 930, trees: 860 },
  wet: { water: 330, cliff: 1024, rock: 900, trees: 520 },
  dry: { water: 60, cliff: 940, rock: 700, trees: 860 },
  forest: { water: 130, cliff: 990, rock: 860, trees: 430 },
  cold: { water: 170, cliff: 930, rock: 720, trees: 780 },
  peak: { water: 90, cliff: 760, rock: 600, trees: 720 },
  plain: { water: 150, cliff: 1000, rock: 820, trees: 620 },
}

const CENTRE = 32
const CLEARED = 11
const GATES: readonly Point[] = [
  [CENTRE, 0],
  [CENTRE, CITY_H - 1],
  [0, CENTRE],
  [CITY_W - 1, CENTRE],
]

export function generatePlot(parcel: string, district: DistrictRecord): CityPlot {
  const base = `conquest-0/plot/${parcel}/${district.hash}`
  const land = landClassOf(district)
  const draw = seededRandom(`${base}/place`)
  const ground = naturalGround(base, land, draw)
  for (let y = CENTRE - CLEARED; y <= CENTRE + CLEARED; y++)
    for (let x = CENTRE - CLEARED; x <= CENTRE + CLEARED; x++)
      if ((x - CENTRE) ** 2 + (y - CENTRE) ** 2 <= CLEARED ** 2) ground[y * CITY_W + x] = TERRAIN_OPEN
  const ways = GATES.map((gate) => carveWay(ground, gate, draw))
  return { parcel, land, biome: district.biome || district.terrain || '', w: CITY_W, h: CITY_H, ground, ways }
}

function naturalGround(base: string, land: LandClass, draw: Generator): Uint8Array {
  const { water, cliff, rock, trees } = LAND_THRESHOLDS[land]
  const high = valueNoise(`${base}/high`, 16)
  const detail = valueNoise(`${base}/high2`, 6)
  const wet = valueNoise(`${base}/wet`, 11)
  const terrainAt = (x: number, y: number) => {
    const height = (high(x, y) * 640 + detail(x, y) * 384) >> 10
    if (height < water) return TERRAIN_WATER
    if (height > cliff) return TERRAIN_CLIFF
    if (height > rock && (draw() & 3) !== 0) return TERRAIN_ROCK
    if (wet(x, y) > trees && (draw() & 7) !== 0) return TERRAIN_TREES
    return TERRAIN_OPEN
  }
  return Uint8Array.from({ length: CITY_CELLS }, (_, cell) => terrainAt(cell % CITY_W, Math.floor(cell / CITY_W)))
}

const withinMap = (at: number) => Math.max(1, Math.min(CITY_W - 2, at))

/**
 * Makes a winding road from an edge of the map towards the centre, and clears the ground on both sides. Returns its
 * points.
 */
function carveWay(ground: Uint8Array, gate: Point, draw: Generator): Point[] {
  const way: Point[] = []
  let [x, y] = gate
  const note = () => {
    const last = way.at(-1)
    if (last?.[0] !== x || last[1] !== y) way.push([x, y])
  }
  for (let steps = 0; steps < 256 && (Math.abs(x - CENTRE) > 3 || Math.abs(y - CENTRE) > 3); steps++) {
    note()
    for (let row = Math.max(0, y - 1); row <= Math.min(CITY_H - 1, y + 1); row++)
      for (let column = Math.max(0, x - 1); column <= Math.min(CITY_W - 1, x + 1); column++)
        ground[row * CITY_W + column] = TERRAIN_OPEN
    const toX = Math.sign(CENTRE - x)
    const toY = Math.sign(CENTRE - y)
    const wide = Math.abs(CENTRE - x) >= Math.abs(CENTRE - y)
    const turn = draw() % 10
    if (turn < 6 ? wide : turn < 8 && toX !== 0) x += toX
    else if (turn < 8) y += toY
    else {
      const aside = draw() & 1 ? 1 : -1
      if (wide) y = withinMap(y + aside)
      else x = withinMap(x + aside)
    }
  }
  note()
  return way
}
