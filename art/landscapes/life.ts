// What gives a place its story: animals, tents, a rainbow, northern lights.

import type { Vec } from '../solid/place.ts'
import { mix, noise, ramp } from './noise.ts'
import { CHANNELS, type Light, lightOf, type Pen } from './scene.ts'

type Spot = readonly [x: number, z: number]

/** Laden camels. */
export const caravan = (places: readonly Spot[]) => (pen: Pen) => {
  const skin = lightOf('#5a3d2c')
  for (const [i, [x, z]] of places.entries()) {
    // The numbers for `part` are two points and their two radii, at size 1: x from the middle of
    // the animal, with the head on the negative side, and y up from its feet.
    const part = animal(pen, x, z, 1, skin)
    part(-0.8, 1.9, 0.8, 1.9, 0.42, 0.4)
    // The load on the back; its colour changes from one camel to the next.
    part(0, 2.2, 0, 2.55, 0.4, 0.2, lightOf(i % 2 ? '#a8402c' : '#e0c89a'))
    for (const leg of [-0.8, -0.55, 0.6, 0.85]) part(leg, 1.7, leg, 0, 0.13, 0.09)
    part(-1, 1.9, -1.7, 2.7, 0.2, 0.14)
    part(-1.65, 2.75, -2.1, 2.65, 0.17, 0.11)
  }
}

/** Elephants on their way, far enough to be small. */
export const herd = (left: number, z: number) => (pen: Pen) => {
  const skin = lightOf('#5a4f4a')
  // Distance to the right, extra depth and size; the third is little more than half as tall as the
  // first.
  for (const [dx, dz, s] of [
    [0, 0, 1],
    [5, 3, 0.9],
    [8.8, 2, 0.55],
    [13.5, 6, 1.05],
  ] as const) {
    const part = animal(pen, left + dx, z + dz, s, skin)
    part(-1.1, 2.3, 1.1, 2.2, 0.95, 0.9)
    for (const leg of [-1.5, -0.9, 0.9, 1.5]) part(leg, 1.8, leg + 0.1, 0, 0.36, 0.3)
    part(-2.1, 2.8, -2.3, 2.5, 0.66, 0.5)
    part(-2.6, 2.4, -3, 0.6, 0.24, 0.11)
    part(-1.7, 2.9, -1.5, 2.2, 0.55, 0.3)
    part(1.9, 2.4, 2.2, 1.3, 0.07, 0.05)
  }
}

/** Horses that graze and look up. */
export function horses(pen: Pen) {
  const mane = lightOf('#3c3230')
  const coats = ['#5a4030', '#7a5c44', '#3c3230', '#c8bca4', '#6a4c38'].map(lightOf)
  for (const [i, [x, z, up]] of (
    [
      [9, 49, 1],
      [13.5, 54, 0],
      [18, 50, 0],
      [5, 60, 1],
      [23, 64, 0],
    ] as const
  ).entries()) {
    const part = animal(pen, x, z, 1, coats[i] ?? mane)
    part(-0.55, 1.25, 0.6, 1.25, 0.33, 0.36)
    for (const leg of [-0.65, -0.5, 0.6, 0.78]) {
      // Each leg has two parts that meet at 0.5, the upper one thicker, so the knee can be seen.
      part(leg, 1.1, leg + 0.03, 0.5, 0.12, 0.07)
      part(leg + 0.03, 0.5, leg, 0, 0.06, 0.06)
    }
    // `up` moves neck, head and mane together; all three must change with it or the head comes off
    // the neck.
    part(-0.7, 1.4, -1.2, up ? 1.95 : 0.9, 0.24, 0.15)
    part(-1.2, up ? 1.95 : 0.85, -1.6, up ? 1.75 : 0.45, 0.15, 0.09)
    part(-0.6, 1.65, -1.12, up ? 2.1 : 1.1, 0.1, 0.07, mane)
    part(0.9, 1.45, 1.1, 0.6, 0.09, 0.05, mane)
  }
}

/** Long-legged birds in the shallows: [x, z, size]. */
export const cranes =
  (places: readonly Vec[], colour = '#f6f4ec') =>
  (pen: Pen) => {
    const plume = lightOf(colour)
    const dark = lightOf('#2c2a28')
    // Vec serves here as three plain numbers, not as a point in space.
    for (const [x, z, size] of places) {
      const part = animal(pen, x, z, size, plume)
      part(-0.1, 0.72, 0.22, 0.6, 0.1, 0.04)
      part(-0.14, 0.76, -0.2, 0.96, 0.035, 0.028)
      part(-0.2, 0.96, -0.12, 1.14, 0.028, 0.026)
      part(-0.12, 1.14, -0.18, 1.18, 0.036, 0.034)
      part(-0.2, 1.18, -0.34, 1.15, 0.016, 0.005, lightOf('#e0a030'))
      for (const leg of [-0.02, 0.06]) part(leg, 0.6, leg, 0, 0.014, 0.012, dark)
    }
  }

/** Felt tents, with the door to the light and a thread of smoke. */
export function tents(pen: Pen) {
  const felt = lightOf('#e4dccb')
  const door = lightOf('#b0492c')
  for (const [x, z, s] of [
    [-20, 74, 1],
    [-12.5, 80, 0.9],
    [-27, 90, 1],
  ] as const) {
    const part = animal(pen, x, z, s, felt)
    // Three thick strokes above each other make the wall.
    for (const y of [0.4, 1, 1.5]) part(-2, y, 2, y, 0.55, 0.55)
    // The roof: six strokes whose half width shrinks from 2.1 to 0.3 while they climb from 2 to 3.
    for (let k = 0; k < 6; k++) part(-2.1 + k * 0.36, 2 + k * 0.2, 2.1 - k * 0.36, 2 + k * 0.2, 0.2, 0.2)
    // Drawn without `part`, which keeps everything at the depth of the tent and gives no facing.
    // The door must stand 3 nearer to the eye and face it, or the wall would cover it.
    pen.stroke(
      x + 0.3 * s,
      pen.height(x, z),
      z - 3,
      x + 0.3 * s,
      pen.height(x, z) + 1.5 * s,
      z - 3,
      0.42,
      0.42,
      door,
      [0, 0, -1],
      pen.SOLID,
    )
    part(0.2, 3.1, 0.2, 3.7, 0.08, 0.08, door)
  }
}

/** Draws parts of an animal that stands at x, z and looks to the left; with a size below 0, to the right. */
const animal = (pen: Pen, x: number, z: number, size: number, skin: Readonly<Light>) => {
  // Stands on the ground, but sinks no deeper than 0.2 below the water, so a wading bird in a deep
  // spot still shows its legs.
  const y = Math.max(pen.height(x, z), pen.water - 0.2)
  // A size below 0 mirrors x alone. Heights and radii use the absolute size, or the animal would
  // stand on its head.
  const tall = Math.abs(size)
  return (ax: number, ay: number, bx: number, by: number, ra: number, rb: number, colour = skin) =>
    pen.stroke(
      x + ax * size,
      y + ay * tall,
      z,
      x + bx * size,
      y + by * tall,
      z,
      ra * tall,
      rb * tall,
      colour,
      null,
      pen.SOLID,
    )
}

/** A shoal of small fish that turns in the light. */
export function shoal(pen: Pen) {
  const silver = lightOf('#d8ecec')
  const dark = lightOf('#3c6a7c')
  for (let i = 0; i < 260; i++) {
    const a = pen.rnd() * 6.283
    // The root spreads the fish evenly over the disc; without it they would crowd in the middle.
    const r = Math.sqrt(pen.rnd())
    const x = 1.5 + Math.cos(a) * r * 3.4
    // The shoal is an ellipse 3.4 by 1.1, and the last term tilts it upwards to the right.
    const y = 4.6 + Math.sin(a) * r * 1.1 + 0.25 * x
    const z = 13 + pen.rnd() * 5
    const d = 0.13 + 0.08 * pen.rnd()
    pen.stroke(
      x,
      y,
      z,
      x + d,
      y + 0.05,
      z,
      0.035,
      0.014,
      pen.rnd() < 0.6 ? silver : dark,
      [0, 0.8, -0.6],
      pen.LEAF,
      1,
      1,
      false,
    )
  }
}

/** A rainbow, opposite the sun, with a faint second bow. */
export function rainbow(c: Light, dx: number, dy: number, dz: number, sun: Vec) {
  // The angle in degrees from the point opposite the sun; both directions must have length 1.
  const away = Math.acos(-(dx * sun[0] + dy * sun[1] + dz * sun[2])) * 57.3
  // Angle, width and strength of each bow. The negative width of the second turns its colours
  // around: in the first, red peaks outside at 42.4 degrees and blue inside at about 40.7, while
  // in the second red lies inside at 50.6 and blue outside at 53.3.
  for (const [at, wide, strong] of [
    [41.5, 1.7, 0.13],
    [52, -2.6, 0.035],
  ] as const) {
    const t = (away - at) / wide
    if (Math.abs(t) > 1.3) continue
    c[0] += 1.2 * strong * Math.exp(-((t - 0.55) ** 2) * 6)
    c[1] += strong * 0.8 * Math.exp(-((t - 0.05) ** 2) * 6)
    c[2] += strong * Math.exp(-((t + 0.5) ** 2) * 6)
  }
  // Within the first bow the sky is 12 per cent brighter.
  if (away < 41) for (const k of CHANNELS) c[k] = (c[k] ?? 0) * 1.12
}

/** Stars, which fade towards the horizon. */
export function stars(c: Light, _dx: number, dy: number, _dz: number, px: number, py: number) {
  if (dy < 0) return
  // The sky is divided into squares of 5 pixels, and each square gets a number that depends on
  // nothing but its place. The same picture therefore has the same stars each time.
  const cell = Math.floor(px / 5) * 57.3 + Math.floor(py / 5) * 131.9
  const r = Math.abs((Math.sin(cell) * 43758.5) % 1)
  // About one square in 67 keeps its star.
  if (r < 0.985) return
  const d = Math.hypot((px % 5) - 2.5, (py % 5) - 2.5)
  // Light falls to 0 at 1.6 pixels from the middle of the square, so a star does not reach into
  // the next one. The brightest comes to 1.44 before it is dimmed near the horizon.
  const s = Math.max(0, 1.6 - d) * (r - 0.985) * 60 * ramp(0.05, 0.3, dy)
  for (const k of CHANNELS) c[k] = (c[k] ?? 0) + s
}

/** Stars, and curtains of green light that hang over the ice. */
export function northernLights(c: Light, dx: number, dy: number, dz: number, px: number, py: number) {
  if (dy < 0) return
  // The curtains below are added to the stars and do not cover them, so the stars shine through.
  stars(c, dx, dy, dz, px, py)
  for (let band = 0; band < 3; band++) {
    const along = dx / (dz + 0.3)
    // The lower hem: each band hangs 0.13 higher than the last and waves in its own rhythm.
    const foot =
      0.13 + 0.13 * band + 0.09 * Math.sin(along * (2.4 + band) + band * 2.2) + 0.05 * noise(along * 5 + band * 9, band)
    // 0 at the hem and 1 at the top. The bands are 0.24, 0.34 and 0.44 tall; outside that range
    // they give no light.
    const up = (dy - foot) / (0.24 + 0.1 * band)
    if (up < 0 || up > 1) continue
    const fold = 0.55 + 0.75 * noise(along * 26 + band * 5 + up * 0.6, band * 3) + 0.3 * noise(along * 70, band)
    // Light comes on quickly above the hem and fades slowly upwards, to about 22 per cent halfway.
    // A fold below 0 is cut off, as it would take light away from the sky.
    const glow =
      ramp(0, 0.07, up) *
      (1 - up) ** 2.2 *
      Math.max(0, fold) *
      (0.5 - 0.1 * band) *
      (0.6 + 0.6 * noise(along * 1.6 + band * 4, 7))
    // Green at the hem turns to violet at the top, as red rises from 0.12 to 0.75 and green falls
    // from 1.3 to 0.25.
    c[0] += glow * mix(0.12, 0.75, up)
    c[1] += glow * mix(1.3, 0.25, up)
    c[2] += glow * mix(0.65, 0.9, up)
  }
}

/** A ring of light around a low sun in frosty air, brightest at its sides. */
export function halo(c: Light, dx: number, dy: number, dz: number, sun: Vec) {
  // Rounding can bring the product just above 1 when looking straight at the sun, and acos would
  // then give NaN.
  const away = Math.acos(Math.min(1, dx * sun[0] + dy * sun[1] + dz * sun[2])) * 57.3
  if (away < 20 || away > 27) return
  // 1 at the height of the sun and about 0.37 at 0.0625 above or below it; this makes the two
  // bright spots at the sides.
  const level = Math.exp(-(((dy - sun[1]) * 16) ** 2))
  // A narrow ring at 22.4 degrees, with strength 0.16 that grows to 1.26 level with the sun.
  const ring = Math.exp(-(((away - 22.4) / 0.6) ** 2)) * (0.16 + 1.1 * level)
  // A glow outside the ring that fades away from the sun; the ramp keeps it out of the inside.
  const tail = ramp(21.5, 22.5, away) * Math.exp(-(away - 22) / 1.2) * (0.06 + 0.4 * level)
  c[0] += ring * 1.1 + tail * 0.7
  c[1] += ring * 0.85 + tail * 0.85
  c[2] += ring * 0.6 + tail
}

interface Coat {
  coat?: string
  pale?: string
  mane?: string
  /**
   * Scales the antlers; 0 leaves them out.
   */
  antlers?: number
}

/** Deer of all sizes: [x, z, size, looks up]. */
export const deer =
  (
    places: readonly (readonly [number, number, number, number?])[],
    { coat = '#7a5a40', pale = '#b89a78', mane = coat, antlers = 0 }: Coat = {},
  ) =>
  (pen: Pen) => {
    const rump = lightOf(pale)
    const horn = lightOf('#d0bc98')
    for (const [x, z, size, up] of places) {
      const part = animal(pen, x, z, size, lightOf(coat))
      part(-0.5, 1.08, -0.05, 1.04, 0.27, 0.22)
      part(-0.05, 1.04, 0.52, 1.09, 0.22, 0.24)
      part(-0.3, 0.9, 0.3, 0.92, 0.12, 0.1, rump)
      part(0.62, 1.12, 0.7, 1, 0.13, 0.08, rump)
      for (const leg of [-0.58, -0.42, 0.48, 0.62]) {
        part(leg, 0.95, leg + 0.03, 0.5, 0.1, 0.05)
        part(leg + 0.03, 0.5, leg, 0, 0.045, 0.035)
      }
      // Neck, muzzle, ear and antlers all hang on this height, so they follow when the deer looks
      // up.
      const head = up ? 1.78 : 0.45
      part(-0.55, 1.18, -0.88, head, 0.19, 0.1, lightOf(mane))
      part(-0.86, head, -1.2, head - 0.12, 0.1, 0.055)
      part(-0.8, head + 0.05, -0.66, head + 0.16, 0.05, 0.02)
      if (!antlers) continue
      for (const [lean, far] of [
        [0.12, 1],
        [0.34, 0.9],
      ] as const) {
        // With `antlers` 1 the first beam ends 0.18 behind its root and 0.75 above the head.
        const tip: Spot = [-0.84 + lean * antlers * 1.5, head + 0.75 * antlers * far]
        part(-0.84, head + 0.08, ...tip, 0.045, 0.035, horn)
        // A point at 0.4, 0.7 and 1 of the beam, each going forwards and up from the beam itself.
        for (const t of [0.4, 0.7, 1])
          part(
            mix(-0.84, tip[0], t),
            mix(head + 0.08, tip[1], t),
            mix(-0.84, tip[0], t) - 0.24 * antlers,
            mix(head + 0.08, tip[1], t) + 0.16 * antlers,
            0.035,
            0.02,
            horn,
          )
      }
    }
  }

/** A moose with the antlers of autumn. */
export const moose = (x: number, z: number) => (pen: Pen) => {
  const part = animal(pen, x, z, 1, lightOf('#54402f'))
  const shin = lightOf('#9a8a74')
  const horn = lightOf('#d8c49c')
  part(-0.7, 1.62, 0.75, 1.5, 0.45, 0.36)
  part(-0.72, 1.98, -0.1, 1.86, 0.22, 0.12)
  for (const leg of [-0.92, -0.62, 0.62, 0.9]) {
    part(leg, 1.35, leg + 0.05, 0.72, 0.17, 0.085)
    part(leg + 0.05, 0.72, leg, 0, 0.075, 0.06, shin)
  }
  part(-0.95, 1.85, -1.5, 2.05, 0.28, 0.18)
  part(-1.48, 2.08, -2.02, 1.76, 0.17, 0.13)
  part(-2, 1.76, -2.12, 1.66, 0.145, 0.12)
  part(-1.42, 1.85, -1.44, 1.5, 0.07, 0.03)
  part(-1.36, 2.2, -1.16, 2.34, 0.06, 0.025)
  // The same antler twice, the second set back so that both can be seen from the side.
  for (const back of [0, 0.3]) {
    part(-1.42 + back * 0.4, 2.22, -1.3 + back, 2.5, 0.05, 0.06, horn)
    part(-1.3 + back, 2.5, -0.92 + back, 2.82, 0.13, 0.1, horn)
    for (let k = 0; k < 4; k++)
      part(-1.3 + back + 0.12 * k, 2.55 + 0.09 * k, -1.5 + back + 0.14 * k, 2.86 + 0.09 * k, 0.045, 0.02, horn)
  }
}

/** Flying birds: [x, metres above the eye, z, span, how far the wings are raised]. */
export const birds =
  (
    places: readonly (readonly [x: number, up: number, z: number, span: number, raised?: number])[],
    colour = '#4a4444',
  ) =>
  (pen: Pen) => {
    const skin = lightOf(colour)
    for (const [x, up, z, span, raised = 0.35] of places) {
      // Heights count from the eye, not from the ground, so a bird keeps its place against the
      // horizon when the land changes.
      const y = pen.eye + up
      const s = span / 2
      const part = (...at: [number, number, number, number, number, number, number, number]) =>
        pen.stroke(...at, skin, null, pen.SOLID, 1, 1, false)
      part(x - s * 0.06, y - s * 0.03, z, x + s * 0.12, y + s * 0.01, z, s * 0.08, s * 0.05)
      for (const side of [-1, 1]) {
        // The wing has two parts. With a span of 2 and `raised` 0.35 the elbow is 0.35 above the
        // body and the tip 0.21; a value below 0 lets the wings hang.
        const elbow: Vec = [x + side * s * 0.42, y + s * raised, z]
        part(x, y, z, ...elbow, s * 0.075, s * 0.08)
        part(...elbow, x + side * s, y + s * raised * 0.6, z, s * 0.08, s * 0.012)
      }
    }
  }

/** People on foot: [x, z, colour of the coat]. */
export const people = (places: readonly (readonly [x: number, z: number, coat: string])[]) => (pen: Pen) => {
  const dark = lightOf('#2c2a30')
  for (const [x, z, coat] of places) {
    const part = animal(pen, x, z, 1, lightOf(coat))
    // Both legs start at the same hip, and the feet stand apart in a step.
    for (const step of [-0.22, 0.2]) part(0, 0.85, step, 0, 0.12, 0.08, dark)
    part(0, 0.9, -0.04, 1.4, 0.2, 0.2)
    part(0.16, 1, 0.14, 1.4, 0.18, 0.16, dark)
    part(-0.05, 1.62, -0.05, 1.66, 0.13, 0.13, lightOf('#b88c6c'))
  }
}

/** A small boat; with a sail when `sail` names its colour. */
export const boat = (x: number, z: number, size: number, sail?: string) => (pen: Pen) => {
  // Floats on the water whatever the ground below. Unlike in `animal`, heights and radii take the
  // sign of `size`, so it must be above 0.
  const y = pen.water
  const hull = lightOf('#6a3f2a')
  const part = (
    ax: number,
    ay: number,
    bx: number,
    by: number,
    ra: number,
    rb: number,
    colour: Readonly<Light>,
    n: Vec | null = null,
  ) =>
    pen.stroke(
      x + ax * size,
      y + ay * size,
      z,
      x + bx * size,
      y + by * size,
      z,
      ra * size,
      rb * size,
      colour,
      n,
      pen.SOLID,
    )
  part(-0.42, 0.07, 0.45, 0.07, 0.05, 0.075, hull)
  part(-0.5, 0.13, 0.5, 0.13, 0.02, 0.025, lightOf('#d8c8a8'))
  // Without a sail there are three strokes for a person, and the mast is left out.
  if (!sail) {
    part(0.05, 0.12, 0.03, 0.27, 0.055, 0.04, lightOf('#b8402c'))
    part(0.02, 0.35, 0.02, 0.36, 0.034, 0.034, lightOf('#c89c7c'))
    part(0.02, 0.25, -0.14, 0.2, 0.02, 0.016, lightOf('#94341f'))
    return
  }
  part(-0.03, 0.1, -0.03, 1.3, 0.012, 0.008, hull)
  // The sails are stacks of 24 strokes that get shorter towards the top. They lie 0.042 apart and
  // are 0.048 thick, so the cloth has no gaps; fewer strokes would need a larger radius. The two
  // sails face different ways and so catch the light differently.
  for (let k = 0; k < 24; k++) {
    const t = k / 24
    part(0.01, 0.24 + t, 0.01 + 0.46 * (1 - t), 0.24 + t * 0.97, 0.024, 0.024, lightOf(sail), [0.4, 0.3, -0.86])
    part(-0.06, 0.24 + t * 0.8, -0.06 - 0.36 * (1 - t), 0.2 + t * 0.78, 0.02, 0.02, lightOf(sail), [-0.3, 0.3, -0.9])
  }
}

/**
 * A house of boards or white walls, its long side to the eye: `wide` metres, with a lit window when someone is home.
 */
export const house =
  (x: number, z: number, wide: number, { wall = '#8a6a4c', roof = '#5a4a44', lit = false } = {}) =>
  (pen: Pen) => {
    // Sunk by 4 per cent of the width, so that uneven ground leaves less of a gap under the wall.
    const y = pen.height(x, z) - 0.04 * wide
    const boards = lightOf(wall)
    const tiles = lightOf(roof)
    // The house is laid out 6 units wide; at 9 metres each unit is 1.5.
    const s = wide / 6
    const part = (
      ax: number,
      ay: number,
      az: number,
      bx: number,
      by: number,
      bz: number,
      r: number,
      colour: Readonly<Light>,
      n: Vec | null,
    ) =>
      pen.stroke(
        x + ax * s,
        y + ay * s,
        z + az * s,
        x + bx * s,
        y + by * s,
        z + bz * s,
        r * s,
        r * s,
        colour,
        n,
        pen.SOLID,
      )
    // Boards 0.2 apart with a radius of 0.16 overlap into a closed wall. There is a front and two
    // sides but no back, so the house must be seen from the front.
    for (let h = 0.1; h < 2.6; h += 0.2) {
      part(-2.8, h, -2, 2.8, h, -2, 0.16, boards, [0, 0.1, -1])
      for (const side of [-2.8, 2.8]) part(side, h, -2, side, h, 2, 0.16, boards, [Math.sign(side), 0.1, 0])
    }
    // The gables: the boards shrink from 2.2 on either side of the middle to about 0.2 below the
    // ridge.
    for (let h = 2.5; h < 4.4; h += 0.2)
      for (const side of [-2.8, 2.8])
        part(side, h, 2.2 * (h / 2 - 2.25), side, h, -2.2 * (h / 2 - 2.25), 0.14, boards, [Math.sign(side), 0.1, 0])
    // The slope towards the eye, in 31 strokes from the ridge to the eaves. It runs from -3.2 to
    // 3.19 and so juts out beyond the walls at 2.8.
    for (let i = 0; i <= 30; i++)
      part(-3.2 + i * 0.213, 4.5, 0, -3.2 + i * 0.213, 2.35, -2.5, 0.15, tiles, [0, 0.8, -0.6])
    part(1.6, 4.2, 0.2, 1.6, 5.2, 0.2, 0.25, lightOf('#8a8078'), null)
    part(-0.9, 0.3, -2.2, -0.9, 1.6, -2.2, 0.4, lightOf('#4a3428'), [0, 0, -1])
    // A lit window has red and green above 1, brighter than the painted surfaces around it.
    for (const w of [-2.1, 0.6, 1.8])
      part(w, 1.4, -2.2, w, 1.7, -2.2, 0.28, lit ? [2.4, 1.2, 0.3] : lightOf('#34404c'), [0, 0, -1])
  }

/** Cairns: flat stones, piled to show the way: [x, z, height]. */
export const cairns = (places: readonly Vec[]) => (pen: Pen) => {
  const grey = lightOf('#8f8a84')
  const stones = ['#8f8a84', '#7c7874', '#a09a90'].map(lightOf)
  for (const [x, z, high] of places) {
    const y = pen.height(x, z) - 0.1
    // `up` grows by the thickness of each layer, so the number of layers depends on chance. With
    // height 0 the loop does not start and nothing is divided by it.
    for (let k = 0, up = 0; up < high; k++) {
      const r = 0.17 + 0.08 * pen.rnd()
      // Layers get narrower upwards, from 0.62 to nearly 0.12 at the top.
      const half = 0.62 * (1 - (0.8 * up) / high)
      // CHANNELS serves here just to count the stones of a layer, each 0.1 nearer to the eye than
      // the last.
      for (const i of CHANNELS) {
        const at = (pen.rnd() - 0.5) * half
        pen.stroke(
          x + at - half * 0.5,
          y + up,
          z - i * 0.1,
          x + at + half * 0.5,
          y + up + 0.06 * (pen.rnd() - 0.5),
          z - i * 0.1,
          r,
          r * 0.8,
          stones[(k + i) % 3] ?? grey,
          null,
          pen.SOLID,
        )
      }
      // Less than the full thickness of two radii, so the layers rest in each other without gaps.
      up += r * 1.35
    }
  }
}
