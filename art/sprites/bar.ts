// The rest of the status bar's sheet: digits, panels, icons. One unit is one pixel; the tables count y downwards.

import { PANEL_WINDOWS } from '#games/pixels/sheets.ts'
import { type Build, look, type Model, type Part } from '../solid/model.ts'
import { type Place, WORLD } from '../solid/place.ts'
import { ball, bone, both, box, cast, type Flat, inStrokes, plate, ring } from '../solid/shapes.ts'
import type { Drawing, Drawings } from './drawing.ts'

const worn = (x: number, y: number) => {
  // stains, and a few scratches in them
  const stain = Math.sin(0.11 * x + 1.7 * Math.sin(0.07 * y)) * Math.sin(0.13 * y + 1.3 * Math.sin(0.05 * x))
  return 0.3 * stain + (Math.abs(Math.sin(0.45 * x + 0.2 * y)) > 0.995 && stain > 0.1 ? 0.9 : 0)
}
const IRON = look('iron', { gloss: 0.3, tight: 8, tone: -0.8, mark: worn })
const RIM = look('brass', { gloss: 0.45, tight: 12, tone: -0.6 })
const BRASS = look('brass', { gloss: 0.6, tight: 12 })
const DEEP = look('black', { tone: -2.2 })
const STEEL = look('steel', { gloss: 0.5, tight: 12, tone: -0.4 })
const WOOD = look('wood', { gloss: 0.2 })
const HEART = look('red', { gloss: 0.7, tight: 16 })
const LEAD = look('leather', { gloss: 0.5, tone: 0.4 })
const STRAP = look('orange', { tone: -1.6 })

const ROUND: readonly Flat[] = [
  [34, 16],
  [62, 16],
  [80, 34],
  [80, 107],
  [62, 125],
  [34, 125],
  [16, 107],
  [16, 34],
  [34, 16],
  [62, 16],
]
/** Width and middle lines of each sign. `thin` is the stroke's width where the usual 24 would fill it up. */
const SIGNS: Readonly<Record<string, Sign>> = {
  0: { w: 96, lines: [ROUND] },
  1: {
    w: 75,
    lines: [
      [
        [14, 38],
        [36, 16],
        [44, 16],
        [44, 125],
      ],
      [
        [16, 125],
        [62, 125],
      ],
    ],
  },
  2: {
    w: 98,
    lines: [
      [
        [16, 42],
        [16, 34],
        [34, 16],
        [64, 16],
        [82, 34],
        [82, 48],
        [16, 114],
        [16, 125],
        [84, 125],
      ],
    ],
  },
  3: {
    w: 97,
    lines: [
      [
        [16, 34],
        [34, 16],
        [63, 16],
        [81, 34],
        [81, 52],
        [63, 70],
        [40, 70],
      ],
      [
        [63, 70],
        [81, 88],
        [81, 107],
        [63, 125],
        [34, 125],
        [16, 107],
      ],
    ],
  },
  4: {
    w: 102,
    lines: [
      [
        [64, 125],
        [64, 16],
        [56, 16],
        [16, 56],
        [16, 90],
        [88, 90],
      ],
    ],
  },
  5: {
    w: 97,
    lines: [
      [
        [80, 16],
        [16, 16],
        [16, 62],
        [63, 62],
        [81, 80],
        [81, 107],
        [63, 125],
        [34, 125],
        [16, 107],
      ],
    ],
  },
  6: {
    w: 97,
    lines: [
      [
        [76, 16],
        [46, 16],
        [16, 46],
        [16, 107],
        [34, 125],
        [63, 125],
        [81, 107],
        [81, 82],
        [63, 64],
        [20, 64],
      ],
    ],
  },
  7: {
    w: 94,
    lines: [
      [
        [14, 16],
        [80, 16],
        [80, 42],
        [38, 84],
        [38, 127],
      ],
    ],
  },
  8: {
    w: 98,
    lines: [
      [
        [34, 16],
        [64, 16],
        [80, 32],
        [80, 50],
        [62, 68],
        [36, 68],
        [18, 50],
        [18, 32],
        [34, 16],
        [64, 16],
      ],
      [
        [36, 68],
        [62, 68],
        [82, 88],
        [82, 107],
        [64, 125],
        [34, 125],
        [16, 107],
        [16, 88],
        [36, 68],
      ],
    ],
  },
  9: {
    w: 97,
    lines: [
      [
        [21, 125],
        [51, 125],
        [81, 95],
        [81, 34],
        [63, 16],
        [34, 16],
        [16, 34],
        [16, 59],
        [34, 77],
        [77, 77],
      ],
    ],
  },
  pct: {
    w: 144,
    thin: 17,
    lines: [
      [
        [108, 14],
        [36, 127],
      ],
      [
        [24, 14],
        [42, 14],
        [52, 24],
        [52, 44],
        [42, 54],
        [24, 54],
        [14, 44],
        [14, 24],
        [24, 14],
        [42, 14],
      ],
      [
        [102, 87],
        [120, 87],
        [130, 97],
        [130, 117],
        [120, 127],
        [102, 127],
        [92, 117],
        [92, 97],
        [102, 87],
        [120, 87],
      ],
    ],
  },
  slash: {
    w: 103,
    lines: [
      [
        [82, 16],
        [20, 126],
      ],
    ],
  },
}
/** Strokes along lines of points. */
interface Sign {
  w: number
  lines: readonly (readonly Flat[])[]
  thin?: number
}
const sign =
  ({ w, lines, thin = 24 }: Sign): Build =>
  (m) => {
    // cast metal, still hot
    const outline = inStrokes(
      lines.map((line) => line.map(([x, y]): Flat => [x - w / 2, 70.5 - y])),
      thin,
    )
    const hot = look('fire', { gloss: 0.2, tone: -1.6, mark: (_, y) => y / 59 })
    m.add(hot, [cast(WORLD, outline, [-w / 2, -71, w / 2, 71], 14, 8, 3)])
  }

const heart = (m: Model, p: Place) =>
  m.add(
    HEART,
    both((s) => [ball(p, [s * 18, 11, 0], 22, 22, 18), bone(p, [s * 15, 4, 0], [0, -29, 0], 18, 5)]),
    { melt: 7 },
  )
const cartridges = (m: Model, p: Place) => {
  for (const x of [-25, 0, 25]) {
    m.add(BRASS, [bone(p, [x, -32, 0], [x, 10, 0], 9.6)], { cuts: [ring(p, [x, -29, 0], 10.4, 2)] })
    m.add(LEAD, [bone(p, [x, 12, 0], [x, 29, 0], 8.4, 2.4)])
  }
}
const picks = (m: Model, p: Place) =>
  both((s) => {
    // the miner's mark
    const q = p.move(0, -4, 18 + s * 4).turn(0, 0, s * 40)
    m.add(WOOD, [bone(q, [0, -42, 0], [0, 34, 0], 4.2)])
    m.add(
      STEEL,
      both((k) => bone(q, [0, 34, 0], [k * 26, 22, 0], 5.4, 1.3)),
    )
  })
const breastplate = (m: Model, p: Place) => {
  const half: readonly Flat[] = [
    [0, -36],
    [22, -34],
    [29, -28],
    [33, -4],
    [24, 8],
    [22, 22],
    [28, 38],
    [14, 41],
    [10, 27],
    [0, 20],
  ]
  m.add(STEEL, [plate(p, [...half, ...half.map(([x, y]): Flat => [-x, y]).reverse()], 15, 15, 4)])
  m.add(STRAP, [
    box(p, [0, -25, 8], [30, 4.4, 9], 2),
    ...both((s) => box(p.move(s * 20, 34, 8).turn(0, 0, s * -10), [0, 0, 0], [8.5, 4, 5], 2)),
  ])
  m.add(BRASS, [box(p, [0, -25, 17], [6.5, 6, 2.4], 1.6)])
}
const key = (m: Model, p: Place) => {
  const q = p.turn(0, 0, -40)
  m.add(BRASS, [
    ring(q.move(0, 20, 4).turn(90), [0, 0, 0], 12, 4.6),
    bone(q, [0, 8, 4], [0, -34, 4], 4.6),
    box(q, [9, -31, 4], [8, 3.6, 3.4], 1),
    box(q, [8, -20, 4], [6, 3.4, 3.4], 1),
  ])
}
const potion = (m: Model, p: Place) => {
  m.add(look('green', { gloss: 0.9, tight: 10 }), [ball(p, [0, -12, 0], 25, 24, 18)])
  m.add(look('glass', { gloss: 0.9, tone: 0.6 }), [bone(p, [0, 8, 0], [0, 22, 0], 9, 8.4)])
  m.add(WOOD, [bone(p, [0, 27, 0], [0, 33, 0], 6.6)])
}

/** Left, top, right and bottom, in pixels of the plate. */
type Box = readonly [number, number, number, number]

/** An iron plate with brass-rimmed windows; `fill` paints the first window, or the plate when it has none. */
const panel =
  (w: number, h: number, windows: readonly Box[], fill?: Part): Build =>
  (m) => {
    const middles = windows.map(([x0, y0, x1, y1]) => ({
      p: WORLD.move((x0 + x1 - w) / 2, (h - y0 - y1) / 2, 0),
      u: (x1 - x0) / 2,
      v: (y1 - y0) / 2,
    }))
    const holes = middles.map(({ p, u, v }) => box(p, [0, 0, 0], [u + 2, v + 2, 14], 5))
    m.add(IRON, [box(WORLD, [0, 0, -10], [w / 2 - 1.5, h / 2 - 1.5, 16], 7)], { cuts: holes })
    for (const { p, u, v } of middles) {
      m.add(RIM, [box(p, [0, 0, 5], [u + 6, v + 6, 4.5], 3)], { cuts: [box(p, [0, 0, 0], [u, v, 30], 4)] })
      m.add(DEEP, [box(p, [0, 0, -14], [u + 3, v + 3, 3])])
    }
    m.add(
      STEEL,
      both((s) => both((t) => ball(WORLD, [s * (w / 2 - 10), t * (h / 2 - 10), 5], 5, 5, 4))),
    )
    fill?.(m, middles[0]?.p ?? WORLD)
  }
/** Width, height, windows and what is painted. */
const PANELS: Readonly<Record<string, readonly [number, number, readonly Box[], Part?]>> = {
  'panel-health': [390, 140, PANEL_WINDOWS['panel-health'], heart],
  'panel-ammo': [374, 140, PANEL_WINDOWS['panel-ammo'], cartridges],
  'panel-quad': [461, 140, PANEL_WINDOWS['panel-quad']],
  'panel-weapon': [162, 148, PANEL_WINDOWS['panel-weapon']],
  'panel-spacer-1': [105, 140, [], picks],
  'panel-spacer-2': [107, 140, [], picks],
  'strip-5': [234, 83, [[14, 14, 220, 69]]],
}
const FRAMES: Readonly<Record<string, Part | undefined>> = {
  armor: breastplate,
  bullets: cartridges,
  heart,
  key,
  potion,
  'empty-1': undefined,
  'empty-2': undefined,
  'empty-3': undefined,
  'empty-4': undefined,
  'empty-5': undefined,
  'empty-6': undefined,
}
const small =
  (make: Part): Part =>
  (m, p) =>
    make(m, p.grow(0.62))
/** The plain strips: windows, and what is painted in the first one. */
const STRIPS: Readonly<Record<string, readonly [readonly Box[], Part?]>> = {
  1: [[]],
  2: [[[14, 14, 124, 69]]],
  3: [
    [
      [12, 14, 66, 69],
      [72, 14, 126, 69],
    ],
  ],
  4: [[[41, 14, 97, 69]], small(heart)],
  6: [[[41, 14, 97, 69]], small(cartridges)],
  7: [[[41, 14, 97, 69]], small(key)],
  8: [[[41, 14, 97, 69]], small(potion)],
  9: [[[41, 14, 97, 69]], small(breastplate)],
  10: [[], small(picks)],
  11: [
    [
      [12, 14, 44, 69],
      [53, 14, 85, 69],
      [94, 14, 126, 69],
    ],
  ],
}
const stones = (m: Model) => {
  // repeats every 128
  const rock = look('stone', { tone: -2.6, mark: worn })
  m.add(DEEP, [box(WORLD, [0, 0, -20], [80, 80, 4])])
  for (let row = -3; row < 3; row++)
    for (let i = -3; i < 3; i++)
      m.add(rock, [box(WORLD, [(i + 0.5 + (row % 2 ? 0.5 : 0)) * 42.67, row * 32 + 16, -6], [20.2, 15, 8], 4)])
}

const flat = (w: number, h: number, build: Build): Drawing => ({ w, h, at: [w / 2, h / 2], scale: 1, near: 60, build })
export const PICTURES: Drawings = {
  ...Object.fromEntries(
    Object.entries(SIGNS).map(([name, s]) => [`digit-${name}`, flat(s.w, name.length > 1 ? 142 : 141, sign(s))]),
  ),
  ...Object.fromEntries(
    Object.entries(PANELS).map(([name, [w, h, ...rest]]) => [name, flat(w, h, panel(w, h, ...rest))]),
  ),
  ...Object.fromEntries(
    Object.entries(FRAMES).map(([name, fill]) => [
      `frame-${name}`,
      flat(135, 138, panel(135, 138, PANEL_WINDOWS['frame-empty-1'], fill)),
    ]),
  ),
  ...Object.fromEntries(
    Object.entries(STRIPS).map(([n, parts]) => [`strip-${n}`, flat(138, 83, panel(138, 83, ...parts))]),
  ),
  'icon-heart': flat(66, 91, (m) => heart(m, WORLD.grow(0.74))),
  'icon-armor': flat(92, 91, (m) => breastplate(m, WORLD)),
  'icon-bullets': flat(80, 91, (m) => cartridges(m, WORLD)),
  'icon-key': flat(80, 91, (m) => key(m, WORLD)),
  'icon-potion': flat(80, 91, (m) => potion(m, WORLD)),
  'hud-stone': { ...flat(128, 128, stones), outline: false },
}
