// Thrown weapons and the flamethrower: in the hand, flying, lying, and as icons.
import { type Build, look, type Model, type Part } from '../../solid/model.ts'
import { between, type Place, type Vec, WORLD } from '../../solid/place.ts'
import { ball } from '../../solid/shapes.ts'
import { type Drawing, type Drawings, HELD, thing } from '../drawing.ts'
import { flame } from '../materials.ts'
import { arm, GRIP, type Grip, grasp, hand } from './hand.ts'
import { charge, flamer, flashbang, landmine, molotov, proxmine, remotemine, spear, timebomb } from './thrown-models.ts'

const SPREAD: Grip = {
  curl: [
    [18, 18, 10],
    [12, 14, 10],
    [10, 14, 10],
    [14, 18, 12],
  ],
  thumb: [
    [-2.4, 2.2, -1.2],
    [-5.4, 4, -1.8],
    [-7.4, 6.4, -2],
    [-8.8, 9, -2],
  ],
}
const ROUND: Grip = {
  curl: [
    [42, 48, 34],
    [46, 48, 34],
    [48, 48, 34],
    [50, 50, 34],
  ],
  thumb: [
    [-2.4, 2.2, -1.2],
    [-4.3, 1.8, -4.2],
    [-4.5, 1.7, -7.4],
    [-3.6, 2.6, -10],
  ],
}
/** How a thing is held (see `grasp` and `arm`), and whether it burns. */
interface Hold {
  at: Vec
  turn: Vec
  wrist: Vec
  way: Vec
  lit?: boolean
}
type Tool = (model: Model, place: Place, lit: boolean) => void

const gripped =
  (tool: Tool, { at, turn, wrist, way, lit = false }: Hold): Build =>
  (m) => {
    const p = WORLD.move(...at).turn(...turn)
    tool(m, p, lit)
    const h = grasp(p.move(0, -2.6, 0), wrist, { far: 4.4, slant: 26 })
    hand(m, h, ROUND)
    arm(m, h, way)
  }

/** Eight frames of a throw: the hand's place and turn, and where the thing is once it has left. */
const THROW: readonly { at: Vec; turn: Vec; gone?: Vec }[] = [
  { at: [2, -8, 0], turn: [0, 0, 0] },
  { at: [5, -12, 4], turn: [10, 0, -14] },
  { at: [4, -3, 6], turn: [16, 0, -22] },
  { at: [3, 1, -4], turn: [-14, 0, 4] },
  { at: [-3, -1, -12], turn: [-40, 0, 20], gone: [-3, 12, -26] },
  { at: [-5, -9, -10], turn: [-56, 0, 28], gone: [-2, 13, -60] },
  { at: [-2, -20, -4], turn: [-30, 0, 14], gone: [0, 60, 0] },
  { at: [2, -17, 0], turn: [0, 0, 0] },
]
/** How a thing lies in the hand, how far above it, and how it spins as it flies. */
interface Toss {
  lie: Vec
  lift?: number
  spin?: number
}
const tossed = (id: string, part: Part, { lie, lift = 0, spin = 0 }: Toss): Drawings =>
  Object.fromEntries(
    THROW.map(({ at, turn, gone }, i) => [
      `fp-${id}-${i + 1}`,
      {
        w: 160,
        h: 140,
        coarse: { size: 2, to: [320, 280] },
        at: [80, 67.2],
        scale: 4.6,
        ...HELD,
        build: (m: Model) => {
          const p = WORLD.move(...at).turn(...turn)
          const h = p.move(5, -5, 3).aim([-0.5, 0.75, -0.5], [0.75, 0.25, 0.6])
          hand(m, h, gone ? SPREAD : ROUND)
          arm(m, h, [0.16, -0.85, 0.4])
          part(m, (gone ? WORLD.move(...gone).turn(spin * i) : p.move(-1, 1 + lift, 0)).turn(...lie))
        },
      },
    ]),
  )
const hurled: Drawings = Object.fromEntries(
  THROW.map(({ at: [x, y, z], gone }, i) => [
    `fp-spear-${i + 1}`,
    {
      w: 227,
      h: 198,
      coarse: { size: 2, to: [454, 396] },
      at: [96, 62],
      scale: 4,
      ...HELD,
      near: 120,
      build: (m: Model) => {
        const p = WORLD.move(x - 2, y + 4, z).turn(-58 - (i === 3 ? 12 : 0), 14, 0)
        const h = grasp(p.move(0, -6, 0), [0.6, -0.4, 0.7])
        hand(m, h, gone ? SPREAD : GRIP)
        arm(m, h, [0.14, -0.85, 0.4])
        spear(
          m,
          gone
            ? WORLD.move(...gone)
                .move(0, 5, -16)
                .turn(-58, 0, 6)
            : p,
        )
      },
    },
  ]),
)

/** The flamethrower: a pilot light, two frames that catch, three of full fire, and the smoke after it. */
const FIRE: readonly { pilot?: number; size?: number; far?: number; smoke?: true }[] = [
  { pilot: 2 },
  { pilot: 3 },
  { size: 13, far: -38 },
  { size: 26, far: -44 },
  { size: 34, far: -48 },
  { size: 35, far: -48 },
  { size: 33, far: -48 },
  { pilot: 3, smoke: true },
]
const burning: Drawings = Object.fromEntries(
  FIRE.map(({ pilot, size, far = 0, smoke }, i) => [
    `fp-flamer-${i + 1}`,
    {
      w: 279,
      h: 318,
      coarse: { size: 2, to: [558, 635] },
      at: [140, 150],
      scale: 5.9,
      ...HELD,
      ...(size ? { flash: { at: [0, 4, -36], power: 0.5, reach: 20 } } : {}),
      build: (m: Model) => {
        const p = WORLD.move(0, -17, -2).turn(24)
        flamer(m, p)
        const left = p.move(-7, -6, -14).aim([0.75, 0, -0.6], [-0.5, -0.8, 0.2]).mirror()
        hand(m, left, {
          ...ROUND,
          curl: [
            [52, 60, 40],
            [56, 62, 40],
            [58, 62, 40],
            [60, 64, 40],
          ],
        })
        arm(m, left, [-0.12, -0.85, 0.5])
        const right = p.move(2.2, -6.4, 13.5).aim([-0.2, 0.25, -1], [1, 0.3, 0.1])
        hand(m, right, GRIP)
        arm(m, right, [-0.05, -0.85, 0.4], { buckle: false })
        const mouth = p.point([0, 0, -32])
        if (pilot) flame(m, WORLD.move(...mouth).move(2.6, 0.4, 0), pilot, i)
        if (size) {
          // a jet that widens and rolls up at its end
          const end: Vec = [0, 3, far]
          flame(m, WORLD.move(...mouth), 5 + size * 0.2, i)
          for (const [t, k, seed] of [
            [0.35, 0.4, 1],
            [0.7, 0.7, 2],
            [1, 1, 3],
          ] as const)
            flame(
              m,
              WORLD.move(...between(mouth, end, t)).turn(0, 0, (t - 0.6) * 30 * ((i % 2) - 0.5)),
              size * k,
              i * 4 + seed,
            )
        }
        if (smoke)
          (
            [
              [0, 2, 2.4],
              [-2, 6, 2.8],
              [1.6, 10, 3.4],
              [-1, 15, 2.6],
            ] as const
          ).forEach(([x, y, r]) => {
            m.add(look('white', { fill: 0.5, tone: -1.4 }), [ball(WORLD.move(...mouth), [x, y, -2], r)])
          })
      },
    },
  ]),
)

const upright = WORLD.turn(14, 20, 8)
const lying = WORLD.turn(28, 20, 0)
const facing = WORLD.turn(16, -24, 6)
/** The model, how it lies in the hand, its icon's place and size. */
const SPECIALS: Readonly<Record<string, readonly [Part, Toss, Place, number, number]>> = {
  flashbang: [flashbang, { lie: [0, 0, 0] }, upright, 60, 92],
  timebomb: [timebomb, { lie: [0, 0, 0] }, facing, 76, 92],
  proxmine: [proxmine, { lie: [34, 0, 0], lift: 3, spin: 40 }, lying, 92, 76],
  landmine: [landmine, { lie: [34, 0, 0], lift: 3, spin: 40 }, lying, 96, 56],
  remotemine: [remotemine, { lie: [0, 10, 0], lift: 1 }, facing, 88, 82],
}
const specials = Object.entries(SPECIALS).flatMap(([id, [model, hold, place, w, h]]): [string, Drawing][] => [
  ...Object.entries(tossed(id, model, hold)),
  [`icon-${id}`, thing(w, h, (m) => model(m, place))],
  [
    `${id}-obj`,
    thing(Math.round(w * 0.8), Math.round(h * 0.8), (m: Model) =>
      model(m, id === 'flashbang' ? WORLD.turn(10, 0, 82) : place.turn(0, 14, 0)),
    ),
  ],
])
export const PICTURES: Drawings = {
  'fp-grenade': {
    w: 92,
    h: 106,
    at: [-9, -9],
    scale: 4.1,
    ...HELD,
    flip: true,
    build: gripped(charge, { at: [7.6, -10.6, 0], turn: [-10, 20, 10], wrist: [0.6, 0, 1], way: [-0.32, -0.8, 0.45] }),
  },
  'fp-grenade-throw': {
    w: 120,
    h: 159,
    at: [-8, 51],
    scale: 4.4,
    ...HELD,
    flip: true,
    build: gripped(charge, {
      at: [9, 4, 0],
      turn: [-24, 20, -4],
      wrist: [0.5, -0.5, 1],
      way: [-0.06, -0.8, 0.26],
      lit: true,
    }),
  },
  'fp-molotov': {
    w: 110,
    h: 156,
    at: [6, 38],
    scale: 4.1,
    ...HELD,
    flip: true,
    build: gripped(molotov, {
      at: [7.6, -8.6, 0],
      turn: [-10, 20, 10],
      wrist: [0.6, 0, 1],
      way: [-0.32, -0.8, 0.45],
      lit: true,
    }),
  },
  'fp-molotov-throw': {
    w: 130,
    h: 154,
    at: [32, 36],
    scale: 4.1,
    ...HELD,
    flip: true,
    build: gripped(molotov, {
      at: [6, -5, 0],
      turn: [-30, 20, 26],
      wrist: [0.5, -0.5, 1],
      way: [-0.1, -0.8, 0.3],
      lit: true,
    }),
  },
  ...burning,
  ...hurled,
  ...Object.fromEntries(specials),
  grenade: thing(64, 92, (m) => charge(m, WORLD.turn(14, 20, 8))),
  molotov: thing(66, 112, (m) => molotov(m, WORLD.turn(10, 20, 8), true)),
  'icon-spear': thing(100, 104, (m) => spear(m, WORLD.turn(0, 24, 42))),
  'icon-flamer': thing(140, 88, (m) => flamer(m, WORLD.turn(8).turn(0, 66, 0))),
  'spear-fly': {
    w: 60,
    h: 60,
    at: [30, 30],
    scale: 2,
    near: 60,
    build: (m: Model) => spear(m, WORLD.turn(-74, 0, 0).turn(0, 30, 0).move(0, -6, 0)),
  },
  'spear-stuck': {
    w: 56,
    h: 104,
    scale: 2,
    near: 60,
    fit: true,
    build: (m: Model) => spear(m, WORLD.turn(18, 0, 164)),
  },
}
