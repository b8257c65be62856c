// What a city's ground looks like and which trees grow on it. Both follow from the land that its plot lies in.
import type { CityPlot } from '../../sim/ground/plot.ts'
import { CITY_CELLS, CITY_H, CITY_W, TERRAIN_WATER } from '../../sim/rules/map.ts'
import { cellHash } from '../sprites/colours.ts'

export type GroundLook = 'grass' | 'lush' | 'dry' | 'sand' | 'snow' | 'mud'
export type TreeKind = 'broad' | 'pine' | 'palm' | 'scrub' | 'snowpine' | 'mangrove'

export interface GroundLooks {
  ground: GroundLook
  /** A second ground, in soft patches. The larger `altShare` is, the more land they cover: at 0.3, about a fifth. */
  alt: GroundLook
  altShare: number
  /** The ground along the water; left out if it looks like the rest. */
  shore?: GroundLook
  /** A kind that is listed twice grows twice as often. */
  trees: readonly TreeKind[]
}

interface Rule {
  land?: string
  biome?: RegExp
  looks: GroundLooks
}

/** The first rule that fits the land's class or the biome's name counts. */
const RULES: readonly Rule[] = [
  {
    land: 'sunk',
    looks: { ground: 'sand', alt: 'grass', altShare: 0.35, shore: 'sand', trees: ['palm', 'palm', 'broad'] },
  },
  { biome: /desert|dune/, looks: { ground: 'sand', alt: 'dry', altShare: 0.3, trees: ['scrub', 'scrub', 'palm'] } },
  {
    land: 'dry',
    biome: /savanna|steppe|scrub|badland|mesa|prairie/,
    looks: { ground: 'dry', alt: 'grass', altShare: 0.3, trees: ['scrub', 'broad'] },
  },
  {
    land: 'cold',
    biome: /tundra|glacier|ice|frozen|snow|polar/,
    looks: { ground: 'snow', alt: 'grass', altShare: 0.18, trees: ['snowpine', 'snowpine', 'pine'] },
  },
  { land: 'peak', looks: { ground: 'grass', alt: 'snow', altShare: 0.3, trees: ['pine', 'snowpine'] } },
  { biome: /mangrove/, looks: { ground: 'lush', alt: 'grass', altShare: 0.3, shore: 'mud', trees: ['mangrove'] } },
  {
    land: 'wet',
    biome: /swamp|bog|marsh|wetland|lagoon/,
    looks: { ground: 'lush', alt: 'grass', altShare: 0.3, shore: 'mud', trees: ['broad', 'mangrove'] },
  },
  {
    biome: /rain|jungle|cloud/,
    looks: { ground: 'lush', alt: 'grass', altShare: 0.3, trees: ['broad', 'palm', 'broad'] },
  },
  {
    biome: /taiga|boreal|conifer|pine/,
    looks: { ground: 'grass', alt: 'lush', altShare: 0.3, trees: ['pine', 'pine', 'broad'] },
  },
  { land: 'forest', looks: { ground: 'lush', alt: 'grass', altShare: 0.3, trees: ['broad', 'broad', 'pine'] } },
]
const ANYWHERE: GroundLooks = { ground: 'grass', alt: 'lush', altShare: 0.25, trees: ['broad', 'broad', 'pine'] }

export function groundLooksFor(plot: Pick<CityPlot, 'land' | 'biome'> | null): GroundLooks {
  if (!plot) return ANYWHERE
  const words = plot.biome.toLowerCase()
  return RULES.find(({ land, biome }) => land === plot.land || biome?.test(words))?.looks ?? ANYWHERE
}

/** 1 on land beside water, and on some tiles one step further inland. */
export function shoreMask(terrain: Uint8Array): Uint8Array {
  const isWater = (x: number, y: number) =>
    x >= 0 && y >= 0 && x < CITY_W && y < CITY_H && terrain[y * CITY_W + x] === TERRAIN_WATER
  const waterWithin = (x: number, y: number, far: number) => {
    for (let row = y - far; row <= y + far; row++)
      for (let column = x - far; column <= x + far; column++) if (isWater(column, row)) return true
    return false
  }
  return Uint8Array.from({ length: CITY_CELLS }, (_, cell) => {
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    if (isWater(x, y)) return 0
    return waterWithin(x, y, 1) || (cellHash(x, y, 5) % 10 < 6 && waterWithin(x, y, 2)) ? 1 : 0
  })
}

/** The seed for the patches of a city's second ground. */
export const patchSeed = (parcel: string): number =>
  cellHash(parcel.length, parcel.charCodeAt(0) || 0, parcel.charCodeAt(parcel.length - 1) || 0)

const PATCH = 8
const LATTICE = CITY_W / PATCH + 2

/** 1 where the second ground shows, in soft patches. The larger `share` is, the more of the map they cover. */
export function altGroundMask(seed: number, share: number): Uint8Array {
  const lattice = Array.from({ length: LATTICE * LATTICE }, (_, at) => (cellHash(at, seed, 77) % 1000) / 1000)
  const eased = (at: number) => {
    const part = (at % PATCH) / PATCH
    return part * part * (3 - 2 * part)
  }
  return Uint8Array.from({ length: CITY_CELLS }, (_, cell) => {
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    const corner = Math.floor(y / PATCH) * LATTICE + Math.floor(x / PATCH)
    const row = (from: number) => {
      const [a = 0, b = 0] = lattice.slice(corner + from, corner + from + 2)
      return a + (b - a) * eased(x)
    }
    const v = eased(y)
    return row(0) * (1 - v) + row(LATTICE) * v > 1 - share ? 1 : 0
  })
}
