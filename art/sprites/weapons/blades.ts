// Fists, blades, clubs and the chainsaw.

import { type Build, look, type Model, type Part } from '../../solid/model.ts'
import { type Place, type Vec, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring } from '../../solid/shapes.ts'
import { type Drawings, HELD, thing } from '../drawing.ts'
import { BLACK, BRASS, DARK, IRON, ORANGE, RED, STEEL, WOOD, WRAP } from '../materials.ts'
import { arm, FIST, GRIP, type Grip, grasp, hand } from './hand.ts'

const SHEEN = look('steel', {
  gloss: 0.4,
  tight: 12,
  tone: -0.8,
  // Returns 1.5 inside slanted bands and 0 between them. The sine tops 0.72 for about a quarter of
  // each wave: (0, 0) gives 0, while (2, 0) gives sin(1.6), nearly 1, and so 1.5.
  mark: (x, y) => (Math.sin(0.42 * y + 0.8 * x) > 0.72 ? 1.5 : 0),
})
const GEM = look('purple', { gloss: 1, tight: 6, tone: 1 })

/**
 * The outline goes up the back from the guard at y = 0 to the tip at (-1.8, 24), then down the
 * cutting side. The points must stay in that order round the shape, or its sides would cross.
 */
const blade: readonly Flat[] = [
  [-2.4, 0],
  [2.2, 0],
  [2.4, 2],
  [2.2, 13],
  [1.4, 17],
  [-0.4, 21.5],
  [-1.8, 24],
  [-2.9, 19],
  [-3.1, 13],
  [-2.5, 5],
]
const knife = (m: Model, p: Place) => {
  // the blade along +y from the guard, the edge to -x
  const teeth = [0, 1, 2, 3].map((i) => box(p.move(2.7, 3.6 + i * 2, 0).turn(0, 0, 45), [0, 0, 0], [0.6, 0.6, 2]))
  // The four notches sit at y = 3.6, 5.6, 7.6 and 9.6, centred at x = 2.7, just outside the back.
  // Turned by 45 degrees, each box bites with one corner and leaves a V. The groove is cut at z =
  // 0.95, so it marks one face only.
  m.add(SHEEN, [plate(p, blade, 0.75, 2, 0.05)], { cuts: [...teeth, bone(p, [0.7, 3, 0.95], [0.5, 14, 0.95], 0.45)] })
  m.add(BRASS, [box(p, [-0.3, -0.6, 0], [4.2, 0.8, 1.3], 0.5), bone(p, [-4.2, -0.6, 0], [-5.6, 0.6, 0], 0.85, 0.95)], {
    melt: 0.5,
  })
  // The wrap is centred at y = -6.4, the same distance that PICTURES passes as `hold`. Move one
  // and the hand no longer closes on the middle of the grip unless the other follows.
  m.add(WRAP, [box(p, [0, -6.4, 0], [1.3, 5.2, 1.2], 0.9)])
  m.add(BRASS, [box(p, [0, -12.2, 0], [1.9, 0.9, 1.6], 0.6)])
}
const sword = (m: Model, p: Place) => {
  // a long straight blade with a fuller
  const edge: readonly Flat[] = [
    [-2.4, 0],
    [2.4, 0],
    [2.2, 26],
    [0, 33],
    [-2.2, 26],
  ]
  // The fuller ends at y = 23, short of y = 26 where the outline starts to narrow to its point, so
  // the cut stays clear of the tapering edges.
  m.add(SHEEN, [plate(p, edge, 0.8, 1.9, 0.05)], { cuts: [bone(p, [0, 1, 1.1], [0, 23, 1.1], 0.6)] })
  m.add(BRASS, [bone(p, [-6, 0.8, 0], [0, -0.6, 0], 0.9, 1.3), bone(p, [6, 0.8, 0], [0, -0.6, 0], 0.9, 1.3)], {
    melt: 0.8,
  })
  m.add(RED, [ball(p, [0, -0.6, 1.2], 1.2, 1.2, 0.8)])
  m.add(WRAP, [bone(p, [0, -2, 0], [0, -11, 0], 1.2, 1.3)])
  m.add(BRASS, [ball(p, [0, -13, 0], 2, 1.9, 2)])
}
const dagger = (m: Model, p: Place) => {
  // a wavy blade with a purple stone
  const wave = Array.from({ length: 9 }, (_, i): Flat => [Math.sin(i * 1.5) * 0.9, i * 2.3])
  // Both sides follow the same wave, offset by a half width that shrinks from 2.3 at i = 0 to 0.14
  // at i = 8. The second side is reversed so that the outline runs up one side and down the other.
  // A tenth point would make the half width 2.3 - 2.43, below zero, and the sides would cross.
  const edge = [
    ...wave.map(([x, y], i): Flat => [x + 2.3 - i * 0.27, y]),
    ...wave.map(([x, y], i): Flat => [x - 2.3 + i * 0.27, y]).reverse(),
  ]
  m.add(SHEEN, [plate(p, edge, 0.8, 1.7, 0.05)])
  m.add(
    BRASS,
    both((s) => [
      bone(p, [0, -0.6, 0], [s * 4, 0.2, 0], 1.2, 0.9),
      bone(p, [s * 4, 0.2, 0], [s * 5, 2.4, 0], 0.9, 0.5),
    ]),
    { melt: 0.6 },
  )
  m.add(GEM, [ball(p, [0, -0.4, 1.3], 1.4, 1.4, 1)])
  m.add(BLACK, [bone(p, [0, -2, 0], [0, -10.6, 0], 1.2, 1.35)])
  m.add(BRASS, [ball(p, [0, -12.4, 0], 1.7, 1.9, 1.7)])
}
const head: readonly Flat[] = [
  [-1.6, -3],
  [1.6, -3],
  [2.6, -1.6],
  [7.6, -0.7],
  [8.2, 0.2],
  [7.6, 1],
  [2.6, 1.9],
  [1.6, 3.2], // the pick
  [-1.6, 3.2],
  [-3.6, 2.6],
  [-8.6, 5.6],
  [-10, 1.5],
  [-9.6, -3],
  [-7.4, -7.2],
  [-4.2, -2.8], // the blade
]
const axe = (m: Model, p: Place) => {
  // the haft along +y, the edge to -x
  m.add(IRON, [plate(p, head, 1.5, 3.2, 0.05)])
  // The steel strip reuses the outer points of `head`, two of them pushed out by 0.05 (-10 becomes
  // -10.05) so that the strip shows past the iron there. Change the edge in `head` and these
  // points must change too.
  m.add(STEEL, [
    plate(
      p,
      [
        [-8.6, 5.6],
        [-10.05, 1.5],
        [-9.65, -3],
        [-7.4, -7.2],
        [-7, -3],
        [-7.2, 1.6],
      ],
      0.66,
      2,
      0.04,
    ),
  ])
  m.add(BRASS, [box(p, [0, 0.1, 0], [1.9, 3.6, 1.85], 0.5)])
  m.add(WOOD, [bone(p, [0, 4.6, 0], [0, -16, 0], 1.25, 1.3), bone(p, [0, -16, 0], [0.7, -31, 0], 1.3, 1.6)], {
    melt: 0.4,
  })
  // Six rings from y = -18.4 to -25.9, drifting in x from 0.1 to 0.35 because the lower haft leans
  // that way. Their middle is close to the 22 that PICTURES gives as `hold`.
  m.add(
    WRAP,
    [0, 1, 2, 3, 4, 5].map((i) => ring(p, [0.1 + i * 0.05, -18.4 - i * 1.5, 0], 1.05, 0.75)),
  )
}
const bat = (m: Model, p: Place) => {
  // nails driven through a club
  m.add(WOOD, [bone(p, [0, -30, 0], [0, -8, 0], 1.3, 1.7), bone(p, [0, -8, 0], [0, 10, 0], 1.7, 3.2)], { melt: 1 })
  for (let i = 0; i < 15; i++) {
    // Each nail climbs 0.95 and turns 137 degrees further, so neighbours never line up: the first
    // four stand at 0, 137, 274 and 411, which is 51. The heights run from -3 to 10.3. Nails start
    // 2 from the axle, below the surface of the wood, so no gap shows at the root.
    const nail = p.move(0, -3 + i * 0.95, 0).turn(0, i * 137, 0)
    m.add(STEEL, [bone(nail, [2, 0, 0], [5.8, 0.8, 0], 0.55, 0.2), ball(nail, [2.8, 0, 0], 0.7, 1, 1)])
  }
  m.add(RED, [bone(p, [0, -5.6, 0], [0, -4.4, 0], 2.3)])
  m.add(
    WRAP,
    [0, 1, 2, 3, 4, 5].map((i) => ring(p, [0, -18.4 - i * 1.5, 0], 1.05, 0.75)),
  )
  m.add(WOOD, [ball(p, [0, -31, 0], 2.2, 1.4, 2.2)])
}
export const chainsaw = (m: Model, p: Place, { run = 0 } = {}) => {
  // the bar along -z, its flat to the left
  const side = p.turn(0, 90, 0)
  // In `side` the x axis runs along the bar, so the outline and the slots are drawn flat, with x
  // as the distance ahead of the body. The chain links below use the same frame.
  m.add(
    STEEL,
    [
      plate(
        side,
        [
          [4, -3.2],
          [34, -3],
          [37, -1.4],
          [38, 0.4],
          [37, 2.2],
          [34, 3.6],
          [4, 3.8],
        ],
        0.8,
        0.6,
        0.3,
      ),
    ],
    { cuts: [12, 19, 26].map((x) => bone(side, [x, 0.2, 0], [x + 3, 0.2, 0], 1)) },
  )
  const links = Array.from({ length: 22 }, (_, i) => {
    const t = i + run
    // The links share one path: 0 to 11 is the top run, 11 to 12 the nose, and from 12 on the
    // bottom run, turned by 180 degrees. With `run` 0.5, link 0 moves from x = 6 to 7.4 and link
    // 12 from 36 back to 34.6. The path does not wrap round, so a large `run` bares the start of
    // the top run.
    const [x, y, turn] = t < 11 ? [6 + t * 2.8, 4.2, 0] : t < 12 ? [38, 0.4, 90] : [36 - (t - 12) * 2.8, -3.6, 180]
    return plate(
      side.move(x, y, 0).turn(0, 0, turn),
      [
        [-1.3, -0.8],
        [1.3, -0.8],
        [1.5, 1.4],
        [0.2, 0.3],
        [-1.3, 0.4],
      ],
      1.1,
    )
  })
  m.add(DARK, links)
  m.add(ORANGE, [box(p, [0, -0.4, 2], [4.8, 4.6, 7], 2), box(p, [0, 3.6, 3], [3.6, 2.4, 4.6], 1.4)], {
    melt: 1.4,
    cuts: [-1, 1.4, 3.8].map((z) => box(p, [0, 6.2, z], [2.6, 0.9, 0.6])),
  })
  m.add(IRON, [box(p, [0, -4, 2], [5.2, 1.2, 7.4], 0.6), bone(p, [4.8, 0, 3], [6, 0, 3], 2.6)])
  // `sawing` puts the left hand by the upright at x = -6.4 and the right hand by the bar behind
  // the body. Moving either handle means changing the points there as well.
  m.add(
    BLACK,
    [
      bone(p, [-6.4, -2, -4], [-6.4, 6, -4.6], 1),
      bone(p, [-6.4, 6, -4.6], [4.4, 7.4, -4.6], 1),
      bone(p, [4.4, 7.4, -4.6], [5.4, -2, -4], 1),
    ],
    { melt: 0.6 },
  )
  m.add(
    BLACK,
    [
      bone(p, [0, 2, 8], [0, 1.4, 15], 1.4),
      bone(p, [0, 1.4, 15], [0, -4.4, 14], 1.3),
      bone(p, [0, -4.4, 14], [0, -4, 8], 1.3),
    ],
    { melt: 0.6 },
  )
}

/** How a tool is held: its place and turn, and the directions of wrist and arm (see `grasp` and `arm`). */
interface Hold {
  /**
   * The world position of the tool's own origin, which for the knife, sword and dagger is at the
   * guard and not in the hand.
   */
  at: Vec
  turn: Vec
  wrist: Vec
  way: Vec
}
/** A thing with its grip along y: the hand closes `hold` below its middle. */
const wielded =
  (tool: Part, hold: number, { at, turn, wrist, way }: Hold): Build =>
  (m) => {
    // Moving before turning keeps the tool's origin at `at` whatever the turn is, so the two can
    // be tuned apart.
    const p = WORLD.move(...at).turn(...turn)
    tool(m, p)
    // The step of `hold` is taken along the tool's own y axis, after its turn, so the hand stays
    // on the grip at any tilt. The arm then starts from that same hand frame.
    const h = grasp(p.move(0, -hold, 0), wrist)
    hand(m, h, GRIP)
    arm(m, h, way)
  }
const sawing =
  ({ at, run }: { at: Vec; run: number }): Build =>
  (m) => {
    // rolled over, so that its flat shows
    const p = WORLD.move(...at)
      .turn(44, -14, 0)
      .turn(0, 0, -44)
    chainsaw(m, p, { run })
    // Only the position comes from the saw. Starting again from WORLD drops the saw's tilt and
    // roll, so the offset and the aim are given along the world's axes and do not swing when the
    // saw is turned.
    const left = WORLD.move(...p.point([-6.4, 2, -4.6]))
      .move(-5, -5, 3)
      .aim([0.8, 0.45, -0.4], [-0.4, 0.85, 0.4])
      .mirror()
    hand(m, left, GRIP)
    arm(m, left, [-0.3, -0.85, 0.4])
    const right = WORLD.move(...p.point([0, 1.4, 13]))
      .move(4.6, -5, 3)
      .aim([-0.5, 0.6, -0.6], [0.7, 0.6, 0.4])
    hand(m, right, GRIP)
    arm(m, right, [0.14, -0.85, 0.4], { buckle: false })
  }
const fist =
  (at: Vec, fingers: Vec, back: Vec, way: Vec, { left = false, shape = FIST } = {}): Build =>
  (m) => {
    const p = WORLD.move(...at).aim(fingers, back)
    // Mirroring comes after the aim, so `fingers` and `back` are given in the same way for either
    // hand.
    const h = left ? p.mirror() : p
    hand(m, h, shape)
    arm(m, h, way)
  }
/**
 * A fist whose second curl is replaced by nearly straight angles; the other three are taken from
 * FIST and follow any change to it.
 */
const RAISED: Grip = { ...FIST, curl: [FIST.curl[0], [4, 5, 4], FIST.curl[2], FIST.curl[3]] }
const RIGHT = fist([0, -2, 0], [-0.06, 1, -0.42], [0.75, 0.2, -0.95], [0.05, -1, 0.2])
const LEFT = fist([-1, -4, 4], [0.35, 0.6, -0.8], [-0.3, 0.9, 0.4], [-0.1, -0.8, 0.5], { left: true })

interface Strokes {
  w: number
  h: number
  at: Flat
  scale: number
  rest: Hold
  /**
   * The numbers are dx, dy, width and height. As the picture is flipped, dx shifts the distance
   * from its right edge. For the knife that is 128 - 22 = 106 at rest; the strike gets x = 22 +
   * 192 - 128 + 4 = 90, which leaves 192 - 90 = 102, or dx = -4. The height goes from 91 to 91 -
   * 76 = 15.
   */
  strike: readonly [number, number, number, number]
  stroke: Hold
}
/** A tool that the game shows mirrored: at rest, and striking in a frame [dx, dy, w, h] that MELEE_FRAMES places. */
const strokes = (
  id: string,
  action: string,
  tool: Part,
  hold: number,
  { w, h, at: [x, y], scale, rest, strike: [dx, dy, W, H], stroke }: Strokes,
): Drawings => ({
  [`fp-${id}`]: { w, h, at: [x, y], scale, ...HELD, flip: true, build: wielded(tool, hold, rest) },
  [`fp-${id}-${action}`]: {
    w: W,
    h: H,
    at: [x + W - w - dx, y + dy],
    scale,
    ...HELD,
    flip: true,
    build: wielded(tool, hold, stroke),
  },
})
/**
 * `fp-fist` and `fist-right` share one build but repeat the size, place and scale, so a change to
 * one needs the same change in the other.
 */
export const PICTURES: Drawings = {
  'fist-right': { w: 103, h: 108, at: [54, 75], scale: 7.3, ...HELD, build: RIGHT },
  'fist-left': { w: 106, h: 110, at: [56, 50], scale: 6.6, ...HELD, build: LEFT },
  'fp-fist': { w: 103, h: 108, at: [54, 75], scale: 7.3, ...HELD, build: RIGHT },
  'fp-fist-swipe': {
    w: 150,
    h: 112,
    at: [84, 56],
    scale: 6.6,
    ...HELD,
    build: fist([-1, -4, 4], [-0.6, 0.5, -0.6], [0.3, 0.9, 0.5], [0.12, -0.8, 0.5]),
  },
  'fp-fists-two': {
    w: 220,
    h: 112,
    at: [110, 60],
    scale: 5.6,
    ...HELD,
    // Multiplying the x parts by s turns one set of directions into a matching pair: the fingers
    // lean -0.1 on one side and 0.1 on the other. `fist` returns a build, so it is called at once
    // with the shared model.
    build: (m: Model) =>
      (
        [
          [12, 1],
          [-12, -1],
        ] as const
      ).forEach(([x, s]) => {
        fist([x, -4, 2], [-0.1 * s, 0.9, -0.5], [0.3 * s, 0.8, 0.5], [0.15 * s, -0.9, 0.4], { left: s < 0 })(m)
      }),
  },
  'emote-finger': {
    w: 271,
    h: 303,
    at: [128, 222],
    scale: 9.8,
    ...HELD,
    build: fist([0, -2, 0], [0.02, 1, -0.1], [0.35, 0.1, 0.95], [0.1, -1, 0.16], { shape: RAISED }),
  },
  ...strokes('knife', 'jab', knife, 6.4, {
    w: 128,
    h: 251,
    at: [22, 91],
    scale: 5.65,
    rest: { at: [3, -5, 0], turn: [-14, 24, 7], wrist: [0.5, 0, 1], way: [-0.25, -0.85, 0.45] },
    strike: [-4, -76, 192, 175],
    stroke: { at: [-3, -7, 0], turn: [-52, 10, 40], wrist: [0.7, -0.6, 0.6], way: [0, -0.7, 0.4] },
  }),
  ...strokes('dagger', 'jab', dagger, 6, {
    w: 146,
    h: 176,
    at: [46, 66],
    scale: 5,
    rest: { at: [3, -4, 0], turn: [-14, 24, 7], wrist: [0.5, 0, 1], way: [-0.25, -0.85, 0.45] },
    strike: [30, -19, 192, 157],
    stroke: { at: [-3, -4, 0], turn: [-46, 10, 44], wrist: [0.7, -0.6, 0.6], way: [0, -0.7, 0.4] },
  }),
  ...strokes('sword', 'swing', sword, 6.4, {
    w: 130,
    h: 246,
    at: [26, 118],
    scale: 4.7,
    rest: { at: [3, -7, 0], turn: [-10, 24, 7], wrist: [0.5, 0, 1], way: [-0.25, -0.85, 0.45] },
    strike: [68, -83, 330, 163],
    stroke: { at: [-6, -4, -4], turn: [-26, 20, 62], wrist: [0.3, -0.9, 0.6], way: [-0.1, -0.8, 0.3] },
  }),
  ...strokes('axe', 'swing', axe, 22, {
    w: 140,
    h: 150,
    at: [42, 48],
    scale: 3.9,
    rest: { at: [2, 4, 0], turn: [-10, 24, 12], wrist: [0.5, 0, 1], way: [-0.1, -0.8, 0.5] },
    strike: [26, -19, 190, 131],
    stroke: { at: [-8, 3, -6], turn: [-30, 30, 56], wrist: [0.3, -0.9, 0.6], way: [-0.1, -0.8, 0.3] },
  }),
  ...strokes('spiked-bat', 'swing', bat, 22, {
    w: 140,
    h: 176,
    at: [42, 72],
    scale: 3.9,
    rest: { at: [2, 4, 0], turn: [-10, 24, 12], wrist: [0.5, 0, 1], way: [-0.1, -0.8, 0.5] },
    strike: [24, -14, 194, 162],
    stroke: { at: [-8, 3, -6], turn: [-30, 30, 56], wrist: [0.3, -0.9, 0.6], way: [-0.1, -0.8, 0.3] },
  }),
  'fp-chainsaw': { w: 184, h: 156, at: [98, 66], scale: 4, ...HELD, build: sawing({ at: [-3, -9, -2], run: 0 }) },
  'fp-chainsaw-rev': {
    w: 186,
    h: 154,
    at: [99, 64],
    scale: 4,
    ...HELD,
    build: sawing({ at: [-2.7, -9.3, -2], run: 0.5 }),
  },
  knife: thing(96, 104, (m) => knife(m, WORLD.turn(0, 24, 40))),
  dagger: thing(84, 92, (m) => dagger(m, WORLD.turn(0, 24, 40))),
  sword: thing(112, 120, (m) => sword(m, WORLD.turn(0, 24, 40))),
  axe: thing(104, 112, (m) => axe(m, WORLD.turn(0, 24, 34))),
  'spiked-bat': thing(100, 112, (m) => bat(m, WORLD.turn(0, 24, 38))),
  chainsaw: thing(150, 104, (m) => chainsaw(m, WORLD.turn(10).turn(0, 64, 0))),
}
