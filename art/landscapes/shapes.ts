// What many places share: hours of light, kinds of ground, boulders, floes, far hills.
import { fbm, mix, noise, ramp } from './noise.ts'
import { blend, CHANNELS, type Ground, type Hour, type Light, lightOf } from './scene.ts'

/** The light at several hours; `Hour` says what each value means. */
export const hours = {
  morning: {
    sun: [-74, 22],
    sky: ['#1f5cb0', '#7fb2dc', '#dfe6e2'],
    glow: '#ffdcab',
    light: '#ffe3c0',
    bright: 5.2,
    shade: '#86aade',
    soft: 1,
  },
  noon: {
    sun: [100, 42],
    sky: ['#1c56ac', '#6fa9de', '#c6e0ee'],
    glow: '#fff0d0',
    glowing: 0.5,
    light: '#fff1dc',
    bright: 4.8,
    shade: '#92b6ea',
    soft: 1.15,
  },
  golden: {
    sun: [70, 13],
    sky: ['#2a66b4', '#8fbcd4', '#fbdcae'],
    glow: '#ffc27c',
    light: '#ffcb94',
    bright: 5.6,
    shade: '#86a0da',
    soft: 1,
  },
  dusk: {
    sun: [9, 3.6],
    sky: ['#33488f', '#b98fb4', '#f8b07c'],
    glow: '#ff9148',
    glowing: 1.6,
    light: '#ffa868',
    bright: 3.8,
    shade: '#8a8cc4',
    soft: 1.15,
  },
  mist: {
    sun: [-30, 20],
    sky: ['#6f9cb4', '#b4ccce', '#e4e8da'],
    glow: '#ffeab8',
    glowing: 0.9,
    light: '#ffeac4',
    bright: 4,
    shade: '#94b8c4',
    soft: 1.2,
  },
  night: {
    sun: [-38, 30],
    sky: ['#050b22', '#0c1c40', '#1f4468'],
    glow: '#8fc0e8',
    glowing: 0.12,
    light: '#a8c8f4',
    bright: 0.9,
    shade: '#2f7f86',
    soft: 0.6,
  },
} satisfies Record<string, Hour>

/** Ground in patches of two colours, rock where it is steep, snow where it is high and flat enough. */
interface Soil {
  flat: string
  patch?: string
  rock?: string
  /**
   * The value of `up` around which ground turns to rock; a higher one lets gentler slopes turn
   * too.
   */
  steep?: number
  /**
   * Height of the snow line in metres; the default lies far above any land.
   */
  snow?: number
  size?: number
  shore?: { colour: string; level: number; high: number }
}

/**
 * Colours are decoded once here, as the function returned runs for each place asked about.
 */
export const ground = ({
  flat,
  patch = flat,
  rock = '#6d655c',
  steep = 0.72,
  snow = 1e9,
  size = 60,
  shore,
}: Soil): Ground => {
  const a = lightOf(flat)
  const b = lightOf(patch)
  const r = lightOf(rock)
  const white = lightOf('#eef2f8')
  const sand = lightOf(shore?.colour ?? flat)
  const c: Light = [0, 0, 0]
  return (x, y, z, up) => {
    // One noise value drives the patches and also shifts the edges of rock, snow and shore, so no
    // border follows a straight contour.
    const n = fbm(x / size, z / size, 4)
    const t = ramp(-0.25, 0.25, n)
    // With the default `steep` and no noise, rock is full below an `up` of 0.62 and gone above
    // 0.8.
    const stone = 1 - ramp(steep - 0.1, steep + 0.08, up + n * 0.12)
    // Both factors must be high: snow needs height and ground flat enough to hold it. Noise of 0.1
    // lowers the line by 42 metres.
    const cold = ramp(-90, 90, y - snow + n * 420) * ramp(0.42, 0.62, up + n * 0.2)
    // With level 0, high 2 and no noise, the shore colour is full up to 1 metre and gone at 2.
    const wet = shore ? 1 - ramp(shore.level + shore.high * 0.5, shore.level + shore.high, y + n * shore.high * 0.5) : 0
    // The order is the layering: sand over patches, rock over sand, snow over everything.
    for (const i of CHANNELS) {
      let v = mix(a[i], b[i], t) * (0.9 + 0.35 * n)
      if (wet) v = mix(v, sand[i], wet)
      v = mix(v, r[i] * (1 + 0.35 * n), stone)
      c[i] = mix(v, white[i], cold)
    }
    // The same array is returned at every call, so a caller must use or copy it before asking for
    // the next place.
    return c
  }
}

/** Ground with another colour where `share` (0 to 1) says so: paths, drifts, stone. */
export const laid = (
  base: Ground,
  colour: string,
  share: (x: number, y: number, z: number, up: number) => number,
): Ground => {
  const over = lightOf(colour)
  return (x, y, z, up, side) => {
    // `blend` makes a new array, so the one that `base` may reuse stays untouched and layers can
    // be nested.
    return blend(base(x, y, z, up, side), over, share(x, y, z, up))
  }
}

/** Boulders: rounded blocks strewn one to a square of `size` metres. */
export function boulders(x: number, z: number, size: number, share: number) {
  let h = 0
  const i = Math.floor(x / size)
  const j = Math.floor(z / size)
  // Looks at the neighbouring squares too, since a boulder can lie across the edge of its own.
  for (let a = i - 1; a <= i + 1; a++) {
    for (let b = j - 1; b <= j + 1; b++) {
      // A repeatable number from the square alone, so each point finds the same boulder. It keeps
      // its sign, from -1 to 1, and so shifts the centre either way.
      const r = (Math.sin(a * 127.1 + b * 311.7) * 43758.5453) % 1
      if (Math.abs(r) > share) continue
      // Radius from 0.22 to 0.62 of the square: size 10, `r` 0.25 and share 0.5 give 4.2 metres.
      const s = size * (0.22 + (0.4 * Math.abs(r)) / share)
      const dx = (x - (a + 0.5 + r * 0.3) * size) / s
      const dz = (z - (b + 0.5 - r * 0.3) * size) / s / 0.8
      const d = dx * dx + dz * dz + 0.25 * noise((x / s) * 1.6, (z / s) * 1.6)
      // A dome that falls to nothing at the rim. The maximum lets overlapping boulders merge
      // instead of piling up.
      if (d < 1) h = Math.max(h, s * 0.75 * Math.sqrt(1 - d) * (0.8 + 0.3 * noise((x / s) * 2.2 + 9, (z / s) * 2.2)))
    }
  }
  return h
}

/** Steep rock towers with round tops, one to a square of `size` metres. */
export function towers(x: number, z: number, size: number, height: number, share: number) {
  let h = 0
  const i = Math.floor(x / size)
  const j = Math.floor(z / size)
  // Added to the distance from every tower, which frays their outlines; it depends only on the
  // point, so it is worked out once.
  const wild = 0.4 * fbm(x / 90, z / 90, 4)
  for (let a = i - 1; a <= i + 1; a++) {
    for (let b = j - 1; b <= j + 1; b++) {
      const r = Math.abs((Math.sin(a * 127.1 + b * 311.7) * 43758.5453) % 1)
      if (r > share) continue
      const s = size * (0.2 + 0.16 * r)
      const d = Math.hypot(x - (a + 0.25 + 0.8 * r) * size, z - (b + 0.75 - 0.7 * r) * size) / s + wild
      // Full height within half the radius, nothing beyond 1.1, hence the steep walls; the last
      // factor rounds the top, taking off 4.5% at 0.5.
      h = Math.max(h, height * (0.45 + 0.8 * r) * ramp(1.1, 0.5, d) * (1 - 0.18 * d * d))
    }
  }
  return h
}

/** How far a place lies from the edge of its floe (0 at the edge); floes are about `size` metres wide. */
export function floe(x: number, z: number, size: number) {
  // Bends the grid before the search, so that the cracks between floes are not straight.
  const u = x / size + 0.5 * noise((x / size) * 0.8, (z / size) * 0.8)
  const v = z / size + 0.5 * noise((x / size) * 0.8 + 9, (z / size) * 0.8)
  let first = 9
  let second = 9
  for (let a = -1; a <= 1; a++) {
    for (let b = -1; b <= 1; b++) {
      const i = Math.floor(u) + a
      const j = Math.floor(v) + b
      const d = Math.hypot(i + 0.5 + 0.5 * noise(i * 7.3, j * 3.1) - u, j + 0.5 + 0.5 * noise(j * 5.7, i * 9.2) - v)
      // Keeps the two nearest centres: distances 0.7, 0.4, 0.5 end as 0.4 and 0.5. The old nearest
      // must move to `second` before it is overwritten.
      if (d < first) {
        second = first
        first = d
      } else if (d < second) second = d
    }
  }
  // Both centres are equally far at a crack, which gives 0. The result is in parts of `size`, not
  // metres.
  return second - first
}

/**
 * Hills rise in with depth between `from` and `to`, and low noise leaves gaps between them;
 * another `seed` gives another ridge.
 */
export const far = (x: number, z: number, from: number, to: number, height: number, size: number, seed: number) =>
  height * ramp(from, to, z) * ramp(-0.15, 0.5, fbm(x / size + seed, z / size, 5))
