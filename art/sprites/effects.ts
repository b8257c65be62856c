// Fire, smoke, blood and light: what flies about for a moment. No ink where it glows.

import { type Build, look, type Model } from '../solid/model.ts'
import { type Place, type Vec, WORLD } from '../solid/place.ts'
import { ball, bone, ring, scatter } from '../solid/shapes.ts'
import type { Drawing, Drawings } from './drawing.ts'
import { chance, cloud, flame } from './materials.ts'

const SMOKE = look('white', { tone: -1.6, fill: 0.4 })
const SOOT = look('black', { tone: 0.4, fill: 0.4 })
const BLOOD = look('red', { gloss: 0.7, tone: -1 })
const WATER = look('ice', { gloss: 0.8, tone: 0.4 })
/**
 * Fades with the distance from the middle: 21 out, the width both sparks use, the tone is down by
 * 3.
 */
const SPARK = look('fire', { glow: 7, mark: (x, y) => -Math.hypot(x, y) / 7 })
const RAY = look('glass', { glow: 5.6, mark: (_, y) => -Math.abs(y) / 30 })

/** Hottest in its middle, and boiling: cells of all sizes break its rings. */
const fireball = (size: number, heat: number, seed: number) => {
  // Dividing by `size` keeps the number of cells across a ball the same, so a small blast boils
  // just like a large one.
  const cells = (x: number, y: number, wide: number) => 0.5 - scatter((x / size) * wide, (y / size) * wide, seed)
  return look('fire', {
    glow: heat,
    // The first term falls from 0 in the middle to -5.2 at `size`. The coarse cells and the weaker
    // fine ones are added on top, so the rings of equal heat become ragged.
    mark: (x, y) => (-5.2 * Math.hypot(x, y)) / size + 2.6 * cells(x, y, 3.2) + 1.4 * cells(x, y, 7),
  })
}
/**
 * The smoke is set back by `size` so that the fire covers it. Smoke of exactly 0.6 is still pale;
 * only above that is it soot.
 */
const blast = (m: Model, p: Place, size: number, seed: number, { heat = 7, smoke = 0, spikes = 9 }) => {
  // A boiling ball of fire with tongues, and smoke round it.
  if (smoke) cloud(m, p.move(0, size * 0.16, -size), smoke > 0.6 ? SOOT : SMOKE, size * (0.9 + 0.3 * smoke), seed, 9)
  // Frames with heat 0 are smoke alone, so it must be added before this point.
  if (heat <= 1) return
  const tongues = Array.from({ length: spikes }, (_, i) => {
    // Each tongue has its own share of the circle and is shifted within it by chance. The 20, 40,
    // 50 and 60 added to `i` keep the draws apart, which holds for up to 20 spikes.
    const a = ((i + 0.6 * chance(i, seed)) * 2 * Math.PI) / spikes
    const far = size * (0.7 + 0.36 * chance(i + 20, seed))
    return bone(p, [0, 0, 0], [Math.cos(a) * far, Math.sin(a) * far, 0], size * 0.26, size * 0.03)
  })
  const clouds = Array.from({ length: 7 }, (_, i) => {
    const a = ((i + 0.5 * chance(i + 40, seed)) * 2 * Math.PI) / 7
    const far = size * (0.36 + 0.16 * chance(i + 50, seed))
    return ball(p, [Math.cos(a) * far, Math.sin(a) * far, 0], size * (0.24 + 0.12 * chance(i + 60, seed)))
  })
  const fire = [ball(p, [0, 0, 0], size * 0.46), ...clouds, ...tongues]
  m.add(fireball(size, heat, seed), fire, { melt: size * 0.07 })
}
const splat = (seed: number, wide: number) => (m: Model) => {
  // a gout with arms, and drops beyond them
  const arms = Array.from({ length: 9 }, (_, i) => {
    // The arms are spread over nine equal shares, each shifted by chance. Its drop lies at 1.14
    // times the arm's length and 1 lower, so it follows wherever the arm goes.
    const a = ((i + 0.7 * chance(i, seed)) * 2 * Math.PI) / 9
    const far = wide * (0.4 + 0.5 * chance(i + 9, seed))
    const x = Math.cos(a) * far
    const y = Math.sin(a) * far
    return [
      bone(WORLD, [0, 0, 0], [x, y, 0], wide * 0.2, 1.6),
      ball(WORLD, [x * 1.14, y * 1.14 - 1, 0], 2.8 + 1.6 * chance(i, seed + 1)),
    ]
  })
  m.add(BLOOD, [ball(WORLD, [0, 0, 0], wide * 0.34), ...arms.flat()], { melt: 2.4 })
}
const sparks = (m: Model, seed: number, n: number, wide: number) => {
  m.add(
    SPARK,
    [
      ball(WORLD, [0, 0, 0], wide * 0.2),
      ...Array.from({ length: n }, (_, i) => {
        const a = ((i + chance(i, seed)) * 2 * Math.PI) / n
        const far = wide * (0.5 + 0.5 * chance(i + 5, seed))
        // A streak starts at 0.3 of its own length from the middle and thins from 2.2 to 0.5, so
        // it points outwards.
        return bone(
          WORLD,
          [Math.cos(a) * far * 0.3, Math.sin(a) * far * 0.3, 0],
          [Math.cos(a) * far, Math.sin(a) * far, 0],
          2.2,
          0.5,
        )
      }),
    ],
    { melt: 1 },
  )
}

const open = (w: number, h: number, build: Build): Drawing => ({ w, h, at: [w / 2, h / 2], scale: 1, near: 200, build })
/**
 * `at` has to come after the spread, or the middle would win. The origin is then 8 above the
 * bottom edge, which leaves room for what hangs below it.
 */
const standing = (w: number, h: number, build: Build): Drawing => ({ ...open(w, h, build), at: [w / 2, h - 8] })
/** The eight frames of a blast: how big, how hot and how smoky. */
const COURSE: readonly Vec[] = [
  [0.34, 7, 0],
  [0.62, 7, 0],
  [0.86, 7, 0.2],
  [1, 6.4, 0.4],
  [1, 5.2, 0.6],
  [0.94, 3.4, 0.8],
  [0.9, 0, 0.8],
  [0.8, 0, 0.3],
]
/**
 * Gives one entry per row of the course, numbered from 1: 'bang-1' to 'bang-8'. `size` is the full
 * radius, so the first bang is 46 * 0.34, about 15.6. The seed comes from the name's length, so
 * 'bang' and 'boom' share the seeds 28 to 35 and differ in size and spikes.
 */
const course = (name: string, w: number, h: number, size: number) =>
  Object.fromEntries(
    COURSE.map(([k, heat, smoke], i) => [
      `${name}-${i + 1}`,
      open(w, h, (m: Model) =>
        blast(m, WORLD, size * k, name.length * 7 + i, { heat, smoke, spikes: name === 'bang' ? 11 : 8 }),
      ),
    ]),
  )
export const PICTURES: Drawings = {
  ...course('bang', 130, 117, 46),
  ...course('boom', 190, 166, 66),
  'blast-1': open(96, 96, (m) => blast(m, WORLD, 26, 1, {})),
  'blast-2': open(96, 96, (m) => blast(m, WORLD, 40, 2, { smoke: 0.2 })),
  'blast-3': open(96, 96, (m) => blast(m, WORLD, 36, 3, { heat: 4, smoke: 0.8 })),
  'blood-1': open(64, 64, splat(3, 24)),
  'blood-2': open(64, 64, splat(8, 28)),
  'flame-1': standing(56, 84, (m) => flame(m, WORLD, 36, 1)),
  'flame-2': standing(56, 84, (m) => flame(m, WORLD, 36, 6)),
  'flame-3': standing(56, 84, (m) => flame(m, WORLD, 36, 13)),
  fire: standing(104, 92, (m: Model) =>
    (
      [
        [-26, 28, 2],
        [24, 30, 9],
        [0, 40, 4],
      ] as const
    ).forEach(([x, size, seed], i) => {
      // Later flames stand 10 nearer each, so the largest, last in the list, is in front of the
      // other two.
      flame(m, WORLD.move(x, 0, i * 10), size, seed)
    }),
  ),
  'smoke-1': open(72, 72, (m) => cloud(m, WORLD, SMOKE, 32, 1)),
  'smoke-2': open(72, 72, (m) => cloud(m, WORLD, SMOKE, 32, 3, 10)),
  'spark-1': open(48, 48, (m) => sparks(m, 1, 9, 21)),
  'spark-2': open(48, 48, (m) => sparks(m, 4, 12, 21)),
  'fx-splash': open(96, 64, (m) => {
    m.add(
      WATER,
      [
        ring(WORLD.move(0, -16, 0).turn(18), [0, 0, 0], 30, 3.4),
        ...Array.from({ length: 9 }, (_, i) => {
          const a = (i * 2 * Math.PI) / 9
          // Each jet starts on a flat oval, 24 by 6, and ends 38 out, so it leans away from the
          // middle. The height of its tip is left to chance.
          return bone(
            WORLD,
            [Math.cos(a) * 24, -14 + Math.sin(a) * 6, 0],
            [Math.cos(a) * 38, 6 + 14 * chance(i, 2), 0],
            3.4,
            1.2,
          )
        }),
      ],
      { melt: 3 },
    )
  }),
  'fx-teleport': open(96, 144, (m) => {
    // a column of light over a ring
    m.add(
      RAY,
      [-26, -13, 0, 13, 26].map((x, i) => bone(WORLD, [x, -56, 0], [x, 20 + 40 * chance(i, 3), 0], 3.6, 0.6)),
    )
    // Each higher ring is 5 smaller and 0.5 thinner: the radii are 38, 33 and 28, so the column
    // narrows upwards.
    m.add(
      RAY,
      [-52, -30, -6].map((y, i) => ring(WORLD.move(0, y, 0).turn(18), [0, 0, 0], 38 - i * 5, 2.6 - i * 0.5)),
    )
  }),
}
