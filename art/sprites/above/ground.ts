// The ground of the Maze from above: 64 by 64 pixels, calm enough to be laid side by side and turned over.
import { look } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { ball, box, scatter } from '../../solid/shapes.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { chance } from '../materials.ts'

/** Waves of whole numbers to a tile. */
const TURN = Math.PI / 32
const GROUND = {
  paving: (x: number, y: number) => {
    const line = Math.floor((y + 32) / 16)
    const u = x + 32 + (line % 2) * 16
    const joint = Math.min((y + 32) % 16, u % 32) < 1.2
    return joint ? -2 : 0.9 * chance(line, Math.floor(u / 32) % 2) + 0.6 - 1.1 * scatter(x / 5, y / 5, 3)
  },
  planks: (x: number, y: number) =>
    (y + 32) % 16 < 1.2 || (x + 32 + 24 * Math.floor((y + 32) / 16)) % 64 < 1.2
      ? -2
      : 0.8 * chance(Math.floor((y + 32) / 16), 5) + 0.5 * Math.sin(y * 1.3 + 1.4 * Math.sin(x * TURN * 2)),
  grass: (x: number, y: number) => 1 - 2 * scatter(x / 3, y / 6, 1),
  earth: (x: number, y: number) => 0.8 - 1.5 * scatter(x / 7, y / 6, 2),
  ripples: (x: number, y: number) => 0.8 * Math.sin(y * TURN * 5 + 1.6 * Math.sin(x * TURN * 2)),
  snow: (x: number, y: number) => 0.7 - 0.9 * scatter(x / 12, y / 10, 4),
  ice: (x: number, y: number) =>
    Math.abs(Math.sin(x * TURN + 1.4 * Math.sin(y * TURN * 2))) < 0.05 ? 1.8 : 0.5 * Math.sin((x + y) * TURN * 2),
  water: (x: number, y: number) => (Math.sin(y * TURN * 6 + 2 * Math.sin(x * TURN * 2)) > 0.72 ? 1.6 : 0),
  lava: (x: number, y: number) => 2.4 - 5 * scatter(x / 14, y / 12, 6),
}
/** A ramp, its tone, a pattern, and what lies about: ramps of small things and how many. */
type Recipe = readonly [
  ramp: string,
  tone: number,
  pattern: keyof typeof GROUND,
  litter?: readonly string[],
  count?: number,
]
const FLOORS: Readonly<Record<string, Recipe>> = {
  stone: ['stone', 2.6, 'paving'],
  dark: ['black', 2, 'paving'],
  moss: ['stone', 2.2, 'paving', ['green', 'moss'], 12],
  dirt: ['leather', 2, 'earth', ['boot'], 8],
  grass: ['green', 3, 'grass'],
  flowers: ['green', 3, 'grass', ['red', 'yellow', 'white', 'pink'], 12],
  sand: ['sand', 4, 'ripples'],
  wood: ['wood', 2.8, 'planks'],
  ice: ['ice', 4.6, 'ice'],
  snow: ['snow', 5, 'snow'],
  badlands: ['leather', 3, 'ripples', ['red', 'sand'], 9],
  grassland: ['green', 3.6, 'grass', ['yellow'], 5],
  'deciduous-forest': ['moss', 2.8, 'earth', ['orange', 'red', 'yellow'], 16],
  'temperate-rainforest': ['moss', 2.4, 'grass', ['green'], 12],
  wetland: ['moss', 2.4, 'grass', ['canvas'], 10],
  desert: ['sand', 4.4, 'ripples', ['stone'], 4],
  savanna: ['yellow', 3, 'grass', ['sand'], 8],
  woodland: ['moss', 2.8, 'grass', ['leather'], 10],
  'broadleaf-forest': ['green', 2.4, 'earth', ['moss', 'yellow'], 12],
  swamp: ['moss', 1.8, 'earth', ['canvas', 'green'], 12],
  'dune-sea': ['sand', 4.8, 'ripples'],
  scrubland: ['sand', 3, 'earth', ['moss', 'green'], 9],
  'dry-jungle': ['yellow', 2.2, 'grass', ['moss', 'leather'], 12],
  rainforest: ['green', 1.8, 'grass', ['moss', 'pink'], 10],
  mangrove: ['boot', 2.2, 'earth', ['canvas', 'moss'], 12],
  'glacial-peak': ['snow', 4.6, 'snow', ['stone'], 6],
  'cloud-forest': ['canvas', 2.8, 'grass', ['green', 'white'], 8],
  'barren-peak': ['stone', 3, 'earth', ['grey'], 12],
  seabed: ['sand', 3, 'ripples', ['pink', 'canvas', 'white'], 8],
  'pack-ice': ['ice', 4.2, 'ice', ['snow'], 8],
  glacier: ['ice', 5, 'ice'],
  'ice-field': ['snow', 4.8, 'ice'],
  'frozen-sea': ['blue', 4.4, 'ice', ['snow'], 4],
  tundra: ['moss', 3, 'earth', ['snow'], 10],
  'frozen-marsh': ['ice', 3.4, 'ice', ['moss', 'snow'], 10],
  'cold-desert': ['grey', 3.8, 'ripples', ['snow'], 5],
  steppe: ['yellow', 3.4, 'grass', ['moss'], 6],
  taiga: ['moss', 2.4, 'earth', ['leather', 'snow'], 9],
  'boreal-forest': ['moss', 2, 'earth', ['leather', 'green'], 12],
  bog: ['boot', 1.8, 'earth', ['moss', 'canvas'], 12],
}
const ground = ([ramp, tone, pattern, litter = [], count = 0]: Recipe): Drawing => ({
  w: 64,
  h: 64,
  at: [32, 32],
  scale: 1,
  near: 60,
  outline: false,
  build: (m) => {
    m.add(look(ramp, { glow: tone, mark: GROUND[pattern] }), [box(WORLD, [0, 0, -4], [40, 40, 4])])
    for (let i = 0; i < count; i++) {
      const [x, y] = [56 * (chance(i, count) - 0.5), 56 * (chance(i + 30, count) - 0.5)]
      m.add(look(litter[i % litter.length] ?? ramp, { tone: -1.4 }), [
        ball(WORLD.move(x, y, 0).turn(0, 0, 180 * chance(i, 1)), [0, 0, 0], 2.6, 1.6, 1.4),
      ])
    }
  },
})

export const GROUNDS: Drawings = {
  ...Object.fromEntries(Object.entries(FLOORS).map(([name, recipe]) => [`floor-${name}`, ground(recipe)])),
  rock: ground(['boot', 1.4, 'earth', ['black', 'stone'], 14]),
  'pool-water': ground(['canvas', 3, 'water']),
  'pool-lava': ground(['fire', 3, 'lava']),
}
