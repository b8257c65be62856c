// The player's face in the status bar: a miner whose lamp dims when he is badly hurt, and goes out when he dies. One
// unit is about one pixel.

import { type Build, type Look, look, type Model } from '../../solid/model.ts'
import { type Place, type Vec, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring } from '../../solid/shapes.ts'
import type { Drawings } from '../drawing.ts'

const SKIN = look('skin', { gloss: 0.14, tight: 10, tone: 0.2, fill: 0.38 })
const PALE = look('white', { tone: -1, fill: 0.4 })
const GOLD = look('brass', { gloss: 0.4, tone: 0.6, fill: 0.5 })
const WHITE = look('white', { glow: 6 })
const IRIS = look('canvas', { glow: 3.4 })
const PUPIL = look('black', { glow: 0 })
const SPARK = look('fire', { glow: 7 })
const HAIR = look('boot', { tone: -1.4, gloss: 0.2 })
const LASH = look('boot', { glow: 0 })
const MOUTH = look('red', { glow: 0.5 })
const TEETH = look('white', { glow: 6.4 })
const WOUND = look('red', { glow: 2.4 })
const HELMET = look('orange', { gloss: 0.35, tight: 14 })
const TRIM = look('orange', { tone: -1.6 })
const STEEL = look('steel', { gloss: 0.5, tight: 14 })
const JACKET = look('canvas')
const BURNS = { bright: 6, weak: 3, out: 0 }

interface Mouth {
  wide: number
  open: number
  smile: number
  teeth?: boolean
}
/** `brows` [inner, outer] and `lids` [upper, lower] are heights; `tilt` slants the lids, `gaze` is where he looks. */
interface Eyes {
  brows: Flat
  lids: Vec
  gaze?: Flat
  shining?: boolean
}
/** `wounds` is how many he has. */
interface Mood extends Eyes {
  mouth: Mouth
  turn?: Vec
  lamp?: keyof typeof BURNS
  skin?: Look
  wounds?: number
}

/** The mouth's outline, from its left corner along the upper lip and back along the lower one. */
const outline = ({ wide, open, smile }: Mouth) => {
  const at = (t: number, k: number): Flat => [wide * t, smile * t * t + k * open * (1 - t * t) ** 0.6]
  const ts = [-1, -0.8, -0.5, -0.2, 0.2, 0.5, 0.8, 1]
  return [
    ...ts.map((t) => at(t, 0.45)),
    ...ts
      .slice(1, -1)
      .reverse()
      .map((t) => at(t, -1)),
  ]
}

const skull = (m: Model, head: Place, skin: Look, mouth: Mouth) => {
  const lips = head.move(0, -38, 0)
  const sides = both((s) => [
    ball(head, [s * 25, -16, 18], 17, 15, 18), // cheek
    ball(head, [s * 8, -14, 47], 6.5, 5.5, 7), // nostril
    ball(head, [s * 47, -8, -4], 8, 14, 9), // ear
  ])
  const middle = [
    ball(head, [0, 4, 0], 46, 50, 44),
    ball(head, [0, -36, 6], 33, 25, 34),
    ball(head, [0, -54, 22], 14, 10, 13), // skull, jaw, chin
    bone(head, [0, 8, 42], [0, -12, 52], 6, 9.5),
    bone(head, [-30, 14, 30], [30, 14, 30], 10), // nose, brow
  ]
  const holes = [plate(lips, outline(mouth), 90), ...both((s) => ball(head, [s * 19, 2, 42], 11, 8, 9))]
  m.add(skin, [...middle, ...sides], { melt: 7, cuts: holes })
  m.add(MOUTH, [ball(head, [0, -36, 10], 28, 20, 24)]) // the dark behind the lips
  if (!mouth.teeth) return
  const at = mouth.smile * 0.25 + mouth.open * 0.3
  const row = mouth.open * 0.3 + 1
  m.add(TEETH, [ball(lips, [0, 2, 8], 27, 22, 27.5)], {
    cuts: [box(lips, [0, at + row + 41, 20], [60, 40, 60]), box(lips, [0, at - row - 40, 20], [60, 40, 60])],
  })
}
const eye = (
  m: Model,
  head: Place,
  side: number,
  skin: Look,
  { brows: [inner, outer], lids: [upper, lower, tilt], gaze: [u, v] = [0, 0], shining }: Eyes,
) => {
  const p = head.move(side * 19, 2, 31)
  m.add(shining ? SPARK : WHITE, [ball(p, [0, 0, 0], 12.6, 11.6, 11)])
  if (!shining) {
    m.add(IRIS, [ball(p, [u * 4, v * 3, 7.4], 5.6, 5.8, 5)])
    m.add(PUPIL, [ball(p, [u * 4.4, v * 3.2, 10.4], 3, 3.2, 2.6)])
  }
  const shut = upper <= lower
  if (shut)
    m.add(
      LASH,
      both((k) => bone(p, [k * 11, lower - k * side * tilt * 0.2, 9], [0, lower - 2, 13.6], 1.1)),
    )
  else if (upper > -1) m.add(SPARK, [ball(p, [u * 4.4 - 2, v * 3.2 + 2.4, 12.2], 1.3)])
  m.add(skin, [ball(p, [0, 0, 0], 14.4, 13.4, 13.2)], {
    cuts: [box(p.turn(0, 0, -side * tilt), [0, upper - 30, 0], [30, 30, 30])],
  })
  m.add(skin, [ball(p, [0, 0, 0], 14.2, 13.2, 13)], { cuts: [box(p, [0, lower + 30, 0], [30, 30, 30])] })
  const arch: Vec = [side * 22, 22 + (inner + outer) / 2, 42]
  m.add(
    HAIR,
    [bone(head, [side * 8, 17 + inner, 43], arch, 4.6, 5), bone(head, arch, [side * 35, 16 + outer, 30], 5, 3)],
    { melt: 1 },
  )
  m.add(HAIR, [bone(head, [side * 44, 14, 8], [side * 42, -14, 12], 6, 4)])
}
const helmet = (m: Model, head: Place, lamp: keyof typeof BURNS) => {
  m.add(HELMET, [ball(head, [0, 27, -2], 52, 39, 51)], { cuts: [box(head, [0, -24, 0], [90, 50, 90])] })
  m.add(TRIM, [ball(head, [0, 28, 4], 58, 4.6, 57)])
  m.add(
    HELMET,
    [-16, 0, 16].map((x) => bone(head, [x, 32, 46 - Math.abs(x) * 0.3], [x * 0.8, 63, 10], 4.5)),
    { melt: 2 },
  )
  m.add(STEEL, [bone(head, [0, 43, 44], [0, 43, 56], 14, 13.4)])
  const light = look('fire', { glow: BURNS[lamp], mark: (x, y) => (lamp === 'out' ? 0 : 1.4 - Math.hypot(x, y) / 8) })
  m.add(light, [ball(head.move(0, 43, 61), [0, 0, 0], 10.6, 10.6, 10)])
}
const WOUNDS = [
  // each worse state has one more
  (head: Place) => [bone(head, [27, 20, 34], [31, 2, 37], 2, 1.6), bone(head, [31, 2, 37], [33, -14, 33], 1.6, 2.6)],
  (head: Place) => [bone(head, [-7, -19, 45], [-9, -29, 39], 2.4, 3)],
  (head: Place) => [bone(head, [-34, 20, 28], [-36, -4, 30], 2.4, 2), bone(head, [10, -50, 30], [12, -62, 26], 2.4, 3)],
]

const face =
  ({ mouth, turn = [0, 0, 0], lamp = 'bright', skin = SKIN, wounds = 0, ...eyes }: Mood): Build =>
  (m) => {
    const head = WORLD.move(0, -8, 0)
      .turn(...turn)
      .grow(1.13)
    m.add(JACKET, [ball(WORLD, [0, -92, -10], 66, 26, 40)])
    m.add(TRIM, [ring(WORLD.move(0, -76, 4).turn(14), [0, 0, 0], 32, 7)])
    m.add(skin, [bone(head, [0, -30, -14], [0, -80, -12], 27, 30)])
    skull(m, head, skin, mouth)
    both((s) => eye(m, head, s, skin, eyes))
    for (const wound of WOUNDS.slice(0, wounds)) m.add(WOUND, wound(head))
    helmet(m, head, lamp)
  }

const CALM: Mood = { brows: [-3, 1], lids: [5, -8, 8], mouth: { wide: 15, open: 1.6, smile: -1 } }
const MOODS = {
  rest: CALM,
  'rest-2': {
    brows: [1, 4],
    lids: [7, -8, 0],
    gaze: [0, 0.8],
    mouth: { wide: 10, open: 2, smile: 2 },
    turn: [-5, 0, 3],
  },
  'glance-left': { ...CALM, gaze: [-1, 0], turn: [0, -16, 0] },
  'glance-right': { ...CALM, gaze: [1, 0], turn: [0, 16, 0] },
  grin: { brows: [2, 3], lids: [5, -4, -4], mouth: { wide: 24, open: 9, smile: 9, teeth: true }, turn: [0, 0, -4] },
  ouch: {
    brows: [-7, 4],
    lids: [-4, -1, 14],
    mouth: { wide: 19, open: 13, smile: -4, teeth: true },
    turn: [-4, 14, 8],
  },
  god: {
    brows: [-5, 3],
    lids: [7, -8, 10],
    mouth: { wide: 18, open: 5, smile: 4, teeth: true },
    shining: true,
    skin: GOLD,
  },
  'hurt-1': {
    brows: [-4, 0],
    lids: [3, -6, 4],
    mouth: { wide: 15, open: 3, smile: -3, teeth: true },
    wounds: 1,
    turn: [0, 4, 3],
  },
  'hurt-2': {
    brows: [-1, -3],
    lids: [1, -6, -10],
    mouth: { wide: 16, open: 4, smile: -5, teeth: true },
    wounds: 2,
    turn: [6, -6, -5],
  },
  'hurt-3': {
    brows: [3, -5],
    lids: [-1, -5, -14],
    mouth: { wide: 14, open: 7, smile: -5 },
    wounds: 3,
    turn: [8, 10, 8],
    lamp: 'weak',
  },
  dead: {
    brows: [1, -4],
    lids: [-7, -4, -6],
    mouth: { wide: 13, open: 7, smile: -3 },
    wounds: 3,
    turn: [-10, 12, 11],
    lamp: 'out',
    skin: PALE,
  },
} satisfies Record<string, Mood>
const SMALL = ['rest', 'hurt-1', 'hurt-2', 'hurt-3', 'dead'] as const
export const PICTURES: Drawings = {
  ...Object.fromEntries(
    Object.entries(MOODS).map(([name, mood]) => {
      const w = name === 'ouch' ? 146 : 142 // the widest face sets the slot in the bar
      return [`face-${name}`, { w, h: 164, at: [w / 2, 80], scale: 1, near: 120, build: face(mood) }]
    }),
  ),
  ...Object.fromEntries(
    SMALL.map((name, i) => [
      `face-${i + 1}`,
      { w: 64, h: 74, at: [32, 36], scale: 0.45, near: 120, build: face(MOODS[name]) },
    ]),
  ),
}
