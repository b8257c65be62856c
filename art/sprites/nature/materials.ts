// What grows, lies and rots in the biomes: its colours and grain. About one unit to a pixel; y 0 is the ground.
import { look } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { box, scatter } from '../../solid/shapes.ts'

export const leafy = (ramp: string, tone = 0.1) =>
  look(ramp, { tone, mark: (x, y, z) => 1.6 - 3 * scatter(x / 7, y / 6, z / 7) })
export const stony = (ramp: string, tone = 0) =>
  look(ramp, { tone, mark: (x, y, z) => 0.9 - 1.7 * scatter(x / 9, y / 7, z / 9) })
/**
 * Stripes run up and down because x and z drive the outer sine while y merely shifts its phase, by
 * up to 1.4 and about once in 52 units, so the grain wavers instead of standing dead straight.
 */
export const barky = (ramp: string, tone = 0.3) =>
  look(ramp, { tone, mark: (x, y, z) => 1.1 * Math.sin(0.9 * x + 0.8 * z + 1.4 * Math.sin(0.12 * y)) })
export const plain = (ramp: string, tone = 0, gloss = 0.15) => look(ramp, { tone, gloss, fill: 0.2 })
export const icy = look('ice', {
  gloss: 1,
  tight: 8,
  tone: 0.8,
  fill: 0.3,
  // Above 0.86 a sine spends about a sixth of its cycle, which leaves thin slanting glints with
  // flat ice between them.
  mark: (x, y) => (Math.sin(0.2 * x + 0.34 * y) > 0.86 ? 1.4 : 0),
})

export const BARK = barky('boot')
export const PALE_BARK = barky('stone', 0.4)
export const DRY_WOOD = barky('sand', -1.2)
export const LEAVES = leafy('green')
export const DARK_LEAVES = leafy('moss', 0.2)
export const MOSS = plain('green', -0.6)
export const SNOW = plain('snow', 1.2)
export const GRASS = plain('green', 0.2)
export const STRAW = plain('sand', 0.4)
export const ROCK = stony('stone')
export const SANDSTONE = stony('sand', -0.6)
export const EARTH = stony('leather', -1)
export const BONE = plain('white', 0.2)
export const CLAY = plain('leather', 0.6, 0.3)
export const WATER = look('canvas', {
  gloss: 0.9,
  tight: 8,
  tone: -1.4,
  mark: (x, _, z) => (Math.sin(0.3 * z + Math.sin(0.1 * x)) > 0.7 ? 1.4 : 0),
})
const petal = (ramp: string) => plain(ramp, 0.6)
export const PETALS = [
  petal('red'),
  petal('yellow'),
  petal('purple'),
  petal('white'),
  petal('pink'),
  petal('blue'),
] as const

/**
 * The Place that trees, rocks and the like are built from; a change of the 8 turns them together.
 */
export const VIEW = WORLD.turn(8)
export const UNDERGROUND = box(VIEW, [0, -60, 0], [200, 60, 200])
/**
 * Subtracting 0.5 lets the grain go both ways: with deep 4, a scatter value of 0.75 gives 1 and
 * 0.25 gives -1. A larger wide stretches the lumps.
 */
export const rough = (deep: number, wide: number) => (x: number, y: number, z: number) =>
  deep * (scatter(x / wide, y / wide, z / wide) - 0.5)
