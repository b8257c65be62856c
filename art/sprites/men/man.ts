// The men of the games: the three foes, and the player as seen from above. Each stands on the world's middle, faces +z
// and is about 190 cm tall. A pose places his hips, hands and feet; elbows and knees follow.

import { creases, limb, type Pair } from '../../solid/limbs.ts'
import { type Look, look, type Model } from '../../solid/model.ts'
import { add, Place, type Vec } from '../../solid/place.ts'
import { ball, bone, both, box, ring } from '../../solid/shapes.ts'
import { barrel } from '../dungeon-models.ts'
import { BRASS, DARK, flame } from '../materials.ts'
import { rifle } from '../weapons/guns.ts'

export const cloth = (ramp: string, tone = 0) => look(ramp, { tone, fill: 0.35 })
const hairy = (ramp: string, tone = 0) => look(ramp, { gloss: 0.08, tight: 8, fill: 0.25, tone })
export const body = (ramp: string, tone = -0.2) => look(ramp, { gloss: 0.12, tone, fill: 0.3 })
const SOLE = look('black', { tone: -1 })
const BELT = look('leather', { tone: -2.4, gloss: 0.3 })
const WRAP = look('white', { tone: -0.6 })
const FRAME = look('black', { tone: -3, gloss: 0.3 })
const LENS = look('glass', { gloss: 1, tight: 4, tone: 1 })
const EYE = look('white', { glow: 6.6 })
const PUPIL = look('black', { glow: 0 })
const GLARE = look('fire', { glow: 2.4 })
const TEETH = look('white', { glow: 6 })
const MOUTH = look('red', { glow: 0.6 })
const BLOOD = look('red', { glow: 1.8 })
const LAMP = look('fire', { glow: 6.4 })
const TEARS = look('ice', { glow: 5.4 })

/**
 * `wide` and `tall` are his build; the rest are materials, the shapes of hair, beard and glasses, and what has happened
 * to him.
 */
export interface Dress {
  wide: number
  tall: number
  head?: number
  skin: Look
  hair: Look
  top: Look
  seam: Look
  legs: Look
  boot: Look
  cut: 'none' | 'helmet' | 'side' | 'long'
  beard: 'none' | 'stubble' | 'goatee' | 'full'
  glasses: 'none' | 'square' | 'round'
  eyes?: 'glare' | 'tears'
  torn?: boolean
  wounds?: boolean
}

export const LOOKS = {
  beard: {
    wide: 1,
    tall: 1,
    skin: body('skin', 0.3),
    hair: hairy('hair'),
    cut: 'long',
    beard: 'full',
    glasses: 'square',
    top: cloth('olive'),
    seam: cloth('olive', -1.6),
    legs: cloth('denim', -0.5),
    boot: look('boot', { gloss: 0.3 }),
  },
  bald: {
    wide: 0.84,
    tall: 0.97,
    skin: body('skin'),
    hair: hairy('grey', 0.2),
    cut: 'none',
    beard: 'goatee',
    glasses: 'round',
    top: cloth('grey', 0.6),
    seam: cloth('grey', -1),
    legs: cloth('grey', -1.4),
    boot: look('boot', { gloss: 0.3 }),
  },
  gray: {
    wide: 0.98,
    tall: 0.96,
    skin: body('skin', -0.4),
    hair: hairy('white', 0.2),
    cut: 'side',
    beard: 'stubble',
    glasses: 'none',
    top: cloth('black', 0.4),
    seam: cloth('black', -1.2),
    legs: cloth('black', -0.6),
    boot: look('black', { gloss: 0.5, tone: -1.4 }),
  },
} satisfies Record<string, Dress>

const COAL = look('black', { tone: -1.6, fill: 0.1 })
/** Burnt to coal. */
export const CHARRED: Partial<Dress> = {
  skin: COAL,
  hair: COAL,
  top: COAL,
  seam: COAL,
  legs: COAL,
  boot: COAL,
  cut: 'none',
  beard: 'none',
  glasses: 'none',
}

/** Hair combed down and back. */
const strands = (place: Place) => {
  const inside = ball(place, [0, 0, 0], 1).local
  return (x: number, y: number, z: number) => {
    const [u, v, w] = inside(x, y, z)
    return 0.36 * Math.sin(1.25 * u + 0.95 * w + 0.9 * Math.sin(0.21 * v + 0.3 * u))
  }
}

const leg = (m: Model, d: Dress, top: Vec, foot: Vec, knee: Vec, toe: Vec) => {
  const [joint, ankle] = limb(top, foot, 41, 38, knee)
  const thigh = new Place(top).aim(add(joint, top, -1), [0, 0, 1])
  const shin = new Place(joint).aim(add(ankle, joint, -1), [0, 0, 1])
  const k = 0.4 + 0.6 * d.wide
  m.add(d.legs, [bone(thigh, [0, 0, 0], [0, 41, 0], 14 * k, 10.4 * k)], { grain: creases(thigh, 0.16, { start: 6 }) })
  m.add(d.legs, [bone(shin, [0, 0, 0], [0, 30, 0], 10.2 * k, 9.2)], { grain: creases(shin, 0.2) })
  m.add(d.legs, [ring(shin, [0, 29, 0], 7.8, 2.4)])
  const boot = new Place(ankle).aim(toe, add(joint, ankle, -1)).grow(1.14)
  m.add(
    d.boot,
    [
      ball(boot, [0, 1, -2], 6.6, 7.6, 7),
      ball(boot, [0, 12, -4.5], 6.4, 9, 5.2),
      bone(boot, [0, 0, 4], [0, 0, -3], 6.4, 6.6),
    ],
    { melt: 3 },
  )
  m.add(SOLE, [box(boot, [0, 7, -8.4], [6.2, 14, 1.6], 1.4)])
}
const arm = (m: Model, d: Dress, top: Vec, hand: Vec, elbow: Vec, side: number) => {
  const [joint, wrist] = limb(top, hand, 31, 27, elbow)
  const upper = new Place(top).aim(add(joint, top, -1), [0, 0, 1])
  const lower = new Place(joint).aim(add(wrist, joint, -1), [side * 0.9, 0.2, 0.3])
  const k = 0.3 + 0.7 * d.wide
  const sleeve = d.torn ? 12 : 27 // a torn shirt ends above the arm
  m.add(d.top, [bone(upper, [0, -2, 0], [0, sleeve, 0], 12 * k, 10 * k)], { grain: creases(upper, 0.2) })
  if (!d.torn)
    m.add(d.top, [ring(upper, [0, 27, 0], 8 * k, 2.9), ring(upper, [0, 30.5, 0], 7.4 * k, 2.5)], { melt: 0.6 })
  m.add(
    d.skin,
    [
      bone(upper, [0, sleeve, 0], [0, 31, 0], 8.4 * k, 7.6 * k),
      bone(lower, [0, 0, 0], [0, 11, 0], 7.8 * k, 8.4 * k),
      bone(lower, [0, 0, 0], [0, 27, 0], 7 * k, 5.4),
    ],
    { melt: 2 },
  )
  const fist = lower.move(0, 27, 0).grow(1.45)
  const fingers = [-3.3, -1.1, 1.1, 3.3].map((x) => bone(fist, [x, 8.4, -0.5], [x * 0.9, 8, -4], 1.9, 1.7))
  m.add(
    d.skin,
    [ball(fist, [0, 5, 0], 5.2, 5.6, 4), ...fingers, bone(fist, [-4.4 * side, 4, -2], [-2 * side, 8, -5], 2, 1.7)],
    { melt: 0.8 },
  )
  if (d.cut === 'long') m.add(WRAP, [ring(fist, [0, 0.4, 0], 3, 1.5), ring(fist, [0, 6.4, -0.4], 3.9, 1.6)])
}
const trunk = (m: Model, d: Dress, hips: Place, chest: Place) => {
  const w = d.wide
  m.add(
    d.legs,
    [ball(hips, [0, 0, 0], 22 * w, 11, 15.5 * w), ...both((s) => ball(hips, [s * 10 * w, -6, 0], 12 * w, 10, 13 * w))],
    { melt: 4 },
  )
  m.add(BELT, [ball(hips, [0, 8, 0.4], 22.6 * w, 3.6, 17 * w)])
  m.add(BRASS, [box(hips, [0, 8, 17.2 * w], [4.6, 3.4, 1.4], 0.8)])
  const muscles = both((s) => [
    ball(chest, [s * 12 * w, 30, 6], 14.5 * w, 12, 13 * w),
    ball(chest, [s * 29 * w, 34, 0], 13 * w, 12.5, 12.5 * w),
  ])
  m.add(
    d.top,
    [
      ball(chest, [0, 2, 1], 23 * w, 13, 17.5 * w),
      ball(chest, [0, 24, 0], 28 * w, 20, 18 * w),
      ball(chest, [0, 41, -5], 26 * w, 10, 12),
      ...muscles,
    ],
    { melt: 6, grain: creases(chest, 0.14) },
  )
  const front = 18 * w
  if (d.torn) {
    // the shirt hangs open
    const bare = [
      ball(chest, [0, 30, front - 11], 11, 17, 13),
      ball(chest, [-3, 6, front - 9], 7, 12, 11),
      ball(chest, [13, 16, front - 9], 6, 5, 10),
    ]
    m.add(d.skin, bare, { melt: 2 })
  } else {
    m.add(d.seam, [
      bone(chest, [0, 36, front - 1.2], [0, 24, front + 0.4], 1.2),
      bone(chest, [0, 24, front + 0.4], [0, -4, front], 1.2),
      box(chest, [12 * w, 26, front - 2], [5, 4.6, 1.4], 0.8),
    ])
    m.add(
      BRASS,
      [30, 20, 10, 0].map((y) => ball(chest, [0, y, front + 1], 1.4)),
    )
    m.add(
      d.top,
      both((s) => box(chest.move(s * 7, 42, 8.4).turn(-34, s * 14, s * 38), [0, 0, 0], [3, 7, 1.1], 0.8)),
    )
  }
  if (d.wounds)
    m.add(
      BLOOD,
      (
        [
          [-9, 34, -3, 26],
          [-4, 35, 2, 28],
          [6, 12, 11, 5],
        ] as const
      ).map(([a, b, c, e]) => bone(chest, [a, b, front + 1.5], [c, e, front + 2], 1.3, 0.9)),
    )
  m.add(d.skin, [bone(chest, [0, 42, -1], [0, 52, 4], 10.5 * w, 9.5)])
}

const HAIR: Readonly<Record<Dress['cut'], (m: Model, d: Dress, p: Place) => void>> = {
  none: () => {},
  helmet: (m, d, p) => {
    // the player's, with its lamp
    m.add(d.hair, [ball(p, [0, 11, -0.6], 12.2, 13, 12.6)], { cuts: [box(p, [0, 2, 0], [20, 10, 20])] })
    m.add(d.hair, [ball(p, [0, 12, 1.6], 14.6, 1.7, 15)])
    m.add(DARK, [bone(p, [0, 17, 9], [0, 17, 13], 3.8)])
    m.add(LAMP, [ball(p, [0, 17, 14.4], 3.2, 3.2, 2.4)])
  },
  side: (m, d, p) => {
    // short, parted on one side
    const crown = [
      ball(p, [0, 12.4, -2.2], 10.9, 10.2, 11.2),
      bone(p, [-6, 20, 6.4], [6, 20.6, 6], 3, 4),
      bone(p, [6, 20.6, 6], [10, 14, 3], 4, 2),
    ]
    m.add(d.hair, [...crown, ...both((s) => bone(p, [s * 9.6, 12, 1], [s * 9.4, 4, 2], 2.4, 1.6))], {
      melt: 1.6,
      grain: strands(p),
      cuts: [ball(p, [0, 4, 12], 9, 12.6, 10.4)],
    })
  },
  long: (m, d, p) => {
    // a mane that lies on his back, so his head has to bend the same way as his chest
    const locks = both((s) => [
      bone(p, [s * 9.4, 12, -1], [s * 13, -10, -1], 5.2, 4.4),
      bone(p, [s * 13, -10, -1], [s * 15, -19, 3], 4.2, 1.8),
      bone(p, [s * 8, -10, -18], [s * 11, -26, -29], 7, 3),
    ])
    const mane = [
      ball(p, [0, 12, -2.4], 11.4, 10.4, 11.4),
      bone(p, [0, 10, -7], [0, -16, -21], 9, 8),
      bone(p, [0, -14, -21], [0, -31, -31], 7, 3),
    ]
    m.add(d.hair, [...mane, ...locks], { melt: 2.4, grain: strands(p), cuts: [ball(p, [0, 5, 12], 8.8, 12.4, 10.5)] })
  },
}
const mouth = (m: Model, p: Place, roar: number, y: number, z: number) => {
  const open = 1 + 2.2 * roar
  m.add(MOUTH, [ball(p, [0, y, z], 3.9, open, 3)])
  if (roar) m.add(TEETH, [box(p, [0, y + open * 0.62, z + 2.4], [2.8, 0.7, 0.6], 0.2)])
}
const BEARD: Readonly<Record<Dress['beard'], (m: Model, d: Dress, p: Place, roar: number) => void>> = {
  none: () => {},
  stubble: (m, _, p, roar) => {
    m.add(
      look('skin', { tone: -1.8, fill: 0.3 }),
      [ball(p, [0, -2.6, 4.4], 7.4, 4.6, 7.2), ball(p, [0, 1, 8], 5, 2, 4)],
      { melt: 1 },
    )
    mouth(m, p, roar, -1.4, 9.4)
  },
  goatee: (m, d, p, roar) => {
    m.add(
      d.hair,
      [
        ball(p, [0, -6 - roar, 8], 3.8, 4, 4),
        bone(p, [0, -8 - roar, 9], [0, -13 - roar, 9.6], 2.6, 0.9),
        ...both((s) => bone(p, [0, 2, 11.4], [s * 4.4, 0.4, 10], 1.2, 1)),
      ],
      { melt: 1, grain: strands(p) },
    )
    mouth(m, p, roar, -1.2, 9)
  },
  full: (m, d, p, roar) => {
    const chin = -2 * roar
    const beard = [
      ball(p, [0, -4, 5.4], 8.6, 6.4, 7),
      ball(p, [0, chin - 11, 6.4], 7.4, 8, 5.4),
      bone(p, [0, chin - 14, 7], [0, chin - 23, 8], 4.6, 1.4),
    ]
    const whiskers = both((s) => [
      bone(p, [s * 9, 7, 2], [s * 7, -4, 4], 2.4, 4),
      bone(p, [s * 5.4, 0.6, 11], [0, 2, 12.2], 1.5, 1.6),
    ])
    m.add(d.hair, [...beard, ...whiskers], {
      melt: 1.6,
      grain: strands(p),
      cuts: roar ? [ball(p, [0, -3.4, 13], 4, 1.2 + 1.8 * roar, 3)] : [],
    })
    if (roar) mouth(m, p, roar * 0.8, -3.6, 9)
  },
}
const head = (m: Model, d: Dress, p: Place, roar: number) => {
  const nose = bone(p, [0, 9, 10.4], [0, 4.6, 12.4], 1.4, 2.2)
  const ears = both((s) => ball(p, [s * 9.8, 7, -0.6], 2, 3.4, 2.4))
  m.add(
    d.skin,
    [
      ball(p, [0, 9, 0], 9.6, 11.4, 10.6),
      ball(p, [0, 1, 3.4], 7.6, 6.5, 7.4),
      nose,
      ...ears,
      ...both((s) => ball(p, [s * 5.4, 4.6, 7.4], 2.8, 2.4, 2.6)),
    ],
    { melt: 1.4 },
  )
  const shine = d.eyes === 'glare' ? GLARE : LENS
  if (d.glasses === 'square') {
    m.add(
      FRAME,
      both((s) => [
        box(p, [s * 4.7, 8.6, 10.6], [4.1, 3.3, 0.9], 0.5),
        bone(p, [s * 8.6, 9.6, 10.4], [s * 10, 9.6, 0], 0.7),
      ]),
    )
    m.add(
      shine,
      both((s) => box(p, [s * 4.7, 8.6, 11.4], [2.9, 2.1, 0.6], 0.3)),
    )
  } else if (d.glasses === 'round') {
    m.add(
      FRAME,
      both((s) => [ball(p, [s * 4.6, 8.4, 10], 3.9, 3.9, 1.4), bone(p, [s * 8.4, 9, 9.4], [s * 10, 9, 0], 0.7)]),
    )
    m.add(
      shine,
      both((s) => ball(p, [s * 4.6, 8.4, 11], 2.7, 2.7, 1)),
    )
  } else {
    m.add(
      d.eyes === 'glare' ? GLARE : EYE,
      both((s) => ball(p, [s * 4.2, 8.2, 9], 2.5, 1.9, 1.6)),
    )
    m.add(
      PUPIL,
      both((s) => ball(p, [s * 4, 8, 10.6], 1, 1.2, 0.6)),
    )
  }
  const [outer, inner] = d.eyes === 'tears' ? [11.4, 14.4] : [14.6, 12.4]
  m.add(
    d.seam === COAL ? COAL : d.hair,
    both((s) => bone(p, [s * 8, outer, 9], [s * 1.6, inner, 11.4], 1.5, 1.3)),
  )
  if (d.eyes === 'tears')
    m.add(
      TEARS,
      both((s) => [bone(p, [s * 4.8, 6, 11], [s * 5.6, -0.6, 10.4], 1, 1.5), ball(p, [s * 9, 1, 10], 1, 1.4, 1)]),
    )
  BEARD[d.beard](m, d, p, d.eyes === 'tears' ? Math.max(0.5, roar) : roar)
  HAIR[d.cut](m, d, p)
}

/**
 * `hip`, `hands`, `feet`: places above the ground; `lean`, `bend`, `nod`: turns of hips, chest and head; `knees` and
 * `toes`: the directions they point in; `roar`: how far his mouth is open.
 */
export interface Pose {
  hip: Vec
  lean: Vec
  bend: Vec
  nod: Vec
  hands: Pair
  feet: Pair
  roar: number
  knees?: Pair
  toes?: Pair
  /** A rifle or a barrel that he holds: its place and turn. `shot` is the size of the muzzle flash. */
  gun?: Pair
  shot?: number
  load?: Pair
  /** Flames on him: their places and sizes; each seed shows another moment of them. */
  fires?: readonly Fire[]
  seed?: number
  /** How far he is turned as he falls, so that he lies across the view, and how far he has fallen, up to 4. */
  spin?: number
  fallen?: number
  /** He is burnt to coal. */
  coal?: boolean
}
export type Fire = readonly [x: number, y: number, z: number, size: number]

const FORWARDS: Pair = [
  [-0.25, 0, 1],
  [0.25, 0, 1],
]

export function man(m: Model, ground: Place, d: Dress, pose: Pose) {
  const { hip, lean, bend, nod, hands, feet, roar, knees = FORWARDS, toes = FORWARDS } = pose
  const { gun, shot, load, fires = [], seed = 0 } = pose
  const hips = ground.move(...hip).turn(...lean)
  const chest = hips.move(0, 13, 0).turn(...bend)
  const way = (v: Vec) => add(ground.point(v), ground.o, -1)
  trunk(m, d, hips, chest)
  head(
    m,
    d,
    chest
      .move(0, 53, 6)
      .turn(...nod)
      .grow(d.head ?? 1.16),
    roar,
  )
  let reach: Pair = [ground.point(hands[0]), ground.point(hands[1])]
  if (gun) {
    // the left hand under the barrel, the right one at the grip
    const held = ground
      .move(...gun[0])
      .turn(...gun[1])
      .grow(1.6)
    rifle(m, held)
    reach = [held.point([0, -5, 9]), held.point([0, -4, -20])]
    if (shot) flame(m, new Place(held.point([0, 0, -46])).turn(0, 0, 74), 14 * shot, seed)
  }
  if (load)
    barrel(
      m,
      ground
        .move(...load[0])
        .turn(...load[1])
        .grow(0.72),
    )
  both((s) => {
    const i = s > 0 ? 1 : 0
    leg(m, d, hips.point([s * 10 * d.wide, -2, 0]), ground.point(feet[i]), way(knees[i]), way(toes[i]))
    arm(m, d, chest.point([s * 31 * d.wide, 34, 0]), reach[i], way([s * 0.5, -0.4, -0.9]), s)
  })
  fires.forEach(([x, y, z, size], i) => {
    flame(m, new Place(ground.point([x, y, z])), size, seed + i)
  })
}
