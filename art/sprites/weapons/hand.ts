// A right hand: wrist at the middle of its place, fingers along +y, thumb to -x, back of the hand to +z. Centimetres.
import { look, type Model } from '../../solid/model.ts'
import { add, between, dot, Place, type Vec } from '../../solid/place.ts'
import { ball, bone, box, ring } from '../../solid/shapes.ts'

const SKIN = look('skin', { gloss: 0.16, tight: 10, fill: 0.3 })
const GLOVE = look('leather', { gloss: 0.2, tight: 9, tone: -1.5, fill: 0.4 })
const HEM = look('leather', { gloss: 0.1, tone: -3 })
const SLEEVE = look('canvas', { gloss: 0, tone: -0.8, fill: 0.3 })
const PAD = look('leather', { gloss: 0.3, tone: -3.2 })
const BAND = look('orange', { gloss: 0.1, tone: 0.3 })
const BUCKLE = look('brass', { gloss: 0.6, tight: 20 })
const rad = (a: number) => (a * Math.PI) / 180

/** Where each finger's knuckle lies, the lengths of its three bones, and its thickness. */
const FINGERS: readonly { at: Vec; long: Vec; r: number }[] = [
  { at: [-3.3, 8.3, 0.1], long: [4.1, 2.7, 1.9], r: 1.14 },
  { at: [-1.1, 8.8, 0.5], long: [4.5, 3, 2], r: 1.18 },
  { at: [1.1, 8.4, 0.4], long: [4.2, 2.8, 2], r: 1.12 },
  { at: [3.1, 7.6, 0], long: [3.4, 2.1, 1.7], r: 1 },
]

/** For each finger the bends of its three joints; the thumb's joints as four points. */
export interface Grip {
  curl: readonly [Vec, Vec, Vec, Vec]
  thumb: readonly [Vec, Vec, Vec, Vec]
}

export const hand = (model: Model, place: Place, { curl, thumb }: Grip) => {
  const palm = FINGERS.map(({ at: [x, y, z] }, i) =>
    bone(place, [(i - 1.5) * 1.1, 0.6, -0.3], [x, y - 0.4, z - 0.2], 1.6, 1.42),
  )
  palm.push(ball(place, [-2.2, 3.4, -1.2], 1.9, 3, 1.7), ball(place, [2.2, 3.2, -1], 1.7, 3, 1.5))
  model.add(GLOVE, palm, { melt: 0.7 })
  FINGERS.forEach(({ at: a, long, r }, i) => {
    const [first, second, third] = curl[i] ?? curl[0]
    const joint = ([x, y, z]: Vec, bent: number, far: number): Vec => [
      x,
      y + Math.cos(rad(bent)) * far,
      z - Math.sin(rad(bent)) * far,
    ]
    const b = joint(a, first, long[0])
    const c = joint(b, first + second, long[1])
    const d = joint(c, first + second + third, long[2])
    const half = between(a, b, 0.55)
    const hem = between(a, b, 0.66)
    model.add(
      SKIN,
      [bone(place, a, b, r * 0.94, r), bone(place, b, c, r, r * 0.88), bone(place, c, d, r * 0.9, r * 0.74)],
      { melt: 0.2 },
    )
    model.add(PAD, [ball(place, add(a, [0, -0.1, 0.75]), 1.05, 1.25, 0.85)])
    model.add([GLOVE, HEM], [bone(place, a, half, r + 0.24, r + 0.16), bone(place, half, hem, r + 0.16, r + 0.16)])
  })
  const [a, b, c, d] = thumb
  model.add(
    [GLOVE, SKIN, SKIN],
    [bone(place, a, b, 1.75, 1.42), bone(place, b, c, 1.22, 1.14), bone(place, c, d, 1.14, 0.88)],
    { melt: 0.3 },
  )
}

/** The wrist strap and the sleeve; `way` is where the forearm goes from the wrist, seen by the viewer. */
export const arm = (model: Model, place: Place, way: Vec, { thick = 4, buckle = true } = {}) => {
  model.add(GLOVE, [bone(place, [0, 1, -0.3], [0, -2, -0.3], 2.5, 2.9)])
  model.add(BAND, [ring(place, [0, -0.4, -0.3], 2.45, 0.62)])
  if (buckle) model.add(BUCKLE, [box(place, [0.4, -0.4, 2.7], [1, 0.9, 0.5], 0.25)])
  const along = new Place(place.point([0, -2.5, -0.3])).aim(way, [0.01, 0.02, 1])
  const inside = bone(along, [0, 0, 0], [0, 1, 0], 1).local
  const folds = (x: number, y: number, z: number) => {
    // pushed together behind the cuff, smooth further up
    const [u, t, w] = inside(x, y, z)
    return t > 1.5 && t < 7 ? 0.3 * Math.sin(3.1 * t + 0.7 * Math.sin(Math.atan2(u, w) + 1)) * (1 - t / 7) : 0
  }
  model.add(SLEEVE, [bone(along, [0, 0.6, 0], [0, 40, 0], 3.1, thick)], { grain: folds })
  const stripe = [7.4, 19.4].map((y) => box(along, [0, y, 0], [9, 5, 9]))
  model.add(BAND, [bone(along, [0, 12.8, 0], [0, 14, 0], 0.35 * thick + 2.2)], { cuts: stripe })
  model.add(SLEEVE, [ring(along, [0, 0.3, 0], 2.7, 0.95)])
}

/**
 * Returns a place for the hand that closes it around a handle lying along `held`'s +y. `wrist` is the way the arm
 * leaves, and `slant` how far (in degrees) the handle lies askew in the palm, which lets the arm hang down.
 */
export const grasp = (held: Place, wrist: Vec, { far = 2.7, slant = 32 } = {}) => {
  const { m } = held
  // The fingers point away from the wrist, at right angles to the handle.
  const u = -dot(wrist, [m[0], m[3], m[6]])
  const w = -dot(wrist, [m[2], m[5], m[8]])
  return held.aim([u, 0, w], [-w, 0, u]).turn(0, 0, slant).move(0, -7, far)
}

export const FIST: Grip = {
  curl: [
    [86, 100, 66],
    [88, 102, 66],
    [90, 104, 66],
    [92, 106, 66],
  ],
  thumb: [
    [-2.2, 2.4, -1.4],
    [-3.9, 4.4, -3.4],
    [-2.7, 5.4, -6],
    [0.4, 5.9, -6.6],
  ],
}
/** Around a grip about 3 thick that lies across the palm. */
export const GRIP: Grip = {
  curl: [
    [62, 78, 60],
    [66, 80, 60],
    [70, 80, 60],
    [74, 82, 60],
  ],
  thumb: [
    [-2.4, 2.2, -1.2],
    [-4.4, 5, -2.6],
    [-4, 8, -4],
    [-3.2, 10.4, -4.6],
  ],
}
