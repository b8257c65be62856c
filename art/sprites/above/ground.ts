// The ground as it is seen from above: 64 pixels for half a cell. The game lays copies side by side and mirrors them at
// random, so only specks may cross the sides.

import type { Picture } from '../../solid/picture.ts'
import { blades, leaves } from '../../surfaces/kinds/growth.ts'
import { lava, rubble } from '../../surfaces/kinds/rock.ts'
import { planks } from '../../surfaces/kinds/timber.ts'
import { grain, noise } from '../../surfaces/noise.ts'
import { develop, paletteOf, type Recipe } from '../../surfaces/square.ts'
import { PALETTE } from '../palette.ts'

const TILE = 64
type Colour = string

/** Darker and quieter than underfoot: the figures are 28 pixels high on a phone and must stand out. */
const calm = (recipe: Recipe, contrast = 0.55): Recipe => ({ ...recipe, contrast, level: 0.5 })

const TURN = 2 * Math.PI

/** Ground that the wind has combed. Its waves meet at the sides, whichever way a copy is mirrored. */
const combed = (
  colours: readonly [ground: Colour, speck?: Colour],
  count: number,
  steep: number,
  seed: number,
): Recipe => ({
  colours: colours.filter((colour) => colour !== undefined),
  depth: 0.5,
  level: 0.5,
  paint: (square) =>
    square.fill((x, y) => {
      const wave = Math.cos(TURN * count * y + 1.7 * Math.cos(TURN * x) + 0.8 * Math.cos(TURN * 2 * x))
      const fine = noise(x, y, 26, seed)
      if (colours[1] && noise(x, y, 15, seed + 1) > 0.72) return [0.2, 1, 0.2 * fine]
      return [0.1, 0, steep * Math.max(-0.4, wave) + 0.07 * fine]
    }),
})

/** A ground with small scraps of something else on it: moss, weed, reeds. */
const scraps = (
  colours: readonly [ground: Colour, scrap: Colour],
  share: number,
  seed: number,
  wave = 0.1,
): Recipe => ({
  colours,
  depth: 0.7,
  level: 0.49,
  paint: (square) =>
    square.fill((x, y) => {
      const much = grain(x, y, 9, 3, seed) + share - 0.5
      if (much > 0) return [0.1 + 0.5 * Math.min(0.12, much), 1, 0.12 * noise(x, y, 22, seed + 3)]
      return [0.1, 0, wave * Math.cos(TURN * 4 * y + 1.7 * Math.cos(TURN * x))]
    }),
})

const grass = (colours: readonly Colour[], seed: number, dots: readonly (readonly [number, number, number])[] = []) =>
  calm(blades({ colours, count: 460, long: 0.085, wide: 0.011, stray: 0.5, dots, seed, depth: 0.4 }))
const litter = (colours: readonly Colour[], seed: number, count = 230) =>
  calm(leaves({ colours, count, long: 0.13, wide: 0.034, seed }))
const paving = (colours: readonly [Colour, Colour, Colour], n: number, seed: number, contrast = 0.55) =>
  calm(rubble({ colours, n, loose: 0.6, facet: 0, round: 0.12, vary: 0.14, gap: 0.045, framed: true, seed }), contrast)

const TILES: Readonly<Record<string, () => Recipe>> = {
  'floor-stone': () => paving(['#857c86', '#92857e', '#463e4c'], 3, 3),
  'floor-dark': () => paving(['#484254', '#504858', '#241f2e'], 3, 5),
  'floor-moss': () => paving(['#857c86', '#7c8070', '#4f6a38'], 3, 7),
  'floor-dirt': () => combed(['#7c5038', '#5c3c30'], 3, 0.05, 3),
  'floor-grass': () => grass(['#3f7434', '#5f9c3a', '#6ca442'], 4),
  'floor-flowers': () => grass(['#3f7434', '#5f9c3a', '#6ca442', '#e8d860'], 5, [[3, 6, 0.015]]),
  'floor-sand': () => combed(['#cfa56a'], 5, 0.11, 6),
  'floor-wood': () => calm(planks({ colours: ['#a06a3c', '#94623a', '#93a3b4'], count: 4, lying: true, seed: 3 }), 0.7),
  'floor-ice': () => paving(['#84bfe4', '#94c8e8', '#c0dcee'], 3, 8, 0.5),
  'floor-snow': () => combed(['#c9d9ea'], 3, 0.08, 10),
  'floor-badlands': () => paving(['#c4704a', '#b86444', '#6c3836'], 3, 11),
  'floor-barren-peak': () => paving(['#8f8288', '#9c8c88', '#4a4252'], 5, 12),
  'floor-bog': () => scraps(['#4f5444', '#8e8a42'], 0.56, 13),
  'floor-boreal-forest': () => grass(['#46582f', '#64883e', '#7c8c44', '#8c6c44', '#d8443c'], 15, [[4, 4, 0.016]]),
  'floor-broadleaf-forest': () => grass(['#3f6c34', '#5c9440', '#7cac4c', '#8488ea'], 16, [[3, 8, 0.017]]),
  'floor-cloud-forest': () => paving(['#6c8078', '#74887c', '#4c8448'], 3, 17),
  'floor-cold-desert': () => combed(['#c3b498', '#8d8680'], 4, 0.09, 18),
  'floor-deciduous-forest': () => litter(['#8c5430', '#d8842e', '#c4582c', '#e0a040'], 20),
  'floor-desert': () => paving(['#c47250', '#b86a4c', '#7c4c44'], 4, 21),
  'floor-dry-jungle': () => paving(['#bd6140', '#c47448', '#643430'], 4, 22),
  'floor-dune-sea': () => combed(['#deb068'], 6, 0.13, 23),
  'floor-frozen-marsh': () => paving(['#a4b8dc', '#b4c0e0', '#dce4f0'], 3, 24, 0.5),
  'floor-frozen-sea': () => paving(['#3c7cb0', '#4a86b4', '#94c8e0'], 3, 26, 0.5),
  'floor-glacial-peak': () => combed(['#d0deec', '#8c98b0'], 3, 0.09, 28),
  'floor-glacier': () => paving(['#7cbce0', '#8cc6e6', '#d0e4f0'], 3, 30, 0.5),
  'floor-grassland': () => grass(['#3c7c30', '#5a9c3a', '#74b044', '#f0ecd4'], 32, [[3, 4, 0.013]]),
  'floor-ice-field': () => combed(['#c4d6ee'], 5, 0.1, 33),
  'floor-mangrove': () => scraps(['#3f8c74', '#a89a70'], 0.34, 35, 0.18),
  'floor-pack-ice': () => paving(['#d4d8f0', '#e8dae6', '#5a70b8'], 3, 36),
  'floor-rainforest': () => litter(['#3c4a2a', '#5c8438', '#7c6a3a', '#467a3c'], 37),
  'floor-savanna': () => grass(['#a86c34', '#d09444', '#dca852'], 38),
  'floor-scrubland': () => scraps(['#c4ae86', '#939a54'], 0.36, 39, 0.03),
  'floor-seabed': () => combed(['#b4b890', '#e8907c'], 5, 0.11, 41),
  'floor-steppe': () => grass(['#7c7636', '#a39a48', '#b0a44e'], 43),
  'floor-swamp': () => scraps(['#566434', '#96a444'], 0.42, 45),
  'floor-taiga': () => scraps(['#8c9a84', '#ccd8e6'], 0.72, 46),
  'floor-temperate-rainforest': () => grass(['#2f6030', '#58983c', '#74b048'], 48),
  'floor-tundra': () => grass(['#7c4034', '#b4523c', '#c47c44', '#94603c'], 49),
  'floor-wetland': () => scraps(['#56748a', '#b88c48'], 0.4, 51, 0.14),
  'floor-woodland': () => grass(['#8c7c34', '#b0a044', '#c4b050'], 52),
  rock: () => scraps(['#3c3040', '#463848'], 0.5, 53, 0),
  'pool-water': () => combed(['#2f7f92'], 5, 0.2, 54),
  'pool-lava': () => lava({ heat: 0.55, seed: 9, n: 3, framed: true }),
}

export const GROUNDS: typeof TILES = Object.fromEntries(
  Object.entries(TILES).map(([name, recipe]) => [`top-${name}`, recipe]),
)

const near = (a: readonly number[], b: readonly number[]) =>
  2 * ((a[0] ?? 0) - (b[0] ?? 0)) ** 2 + 4 * ((a[1] ?? 0) - (b[1] ?? 0)) ** 2 + 3 * ((a[2] ?? 0) - (b[2] ?? 0)) ** 2

/** Returns the tile in the colours of the sprites, because it shares a sheet with them. */
export function groundTile(name: string): Picture {
  const recipe = GROUNDS[name]?.()
  if (!recipe) throw new Error(`There is no ground "${name}".`)
  const numbers = paletteOf(recipe).map((colour) =>
    PALETTE.colours.reduce(
      (best, other, i) => (i > 1 && near(colour, other) < near(colour, PALETTE.colours[best] ?? [9e9]) ? i : best),
      2,
    ),
  )
  return { w: TILE, h: TILE, px: develop(recipe, TILE).map((c) => numbers[c] ?? 0) }
}
