// Draws small pictures of the places on the way out from home, because every phone has different emoji. Every ball is
// lit from the upper left; a pattern of dots blends one tone into the next.
import { type Draw, SIDE } from './picture.ts'

/**
 * Thresholds for a block of 4 by 4 dots, row by row, with each number from 0 to 15 once. `isUp`
 * repeats the block over the picture. A part of 0.5 gives 8, which beats the thresholds 0 to 7, so
 * half of the dots take the lighter tone.
 */
const BAYER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5]

/** Whether a dot between two tones takes the lighter tone. */
const isUp = (part: number, x: number, y: number) => part * 16 > (BAYER[(y & 3) * 4 + (x & 3)] ?? 0) + 0.5

/** A number from 0 to 1 that looks random, but is always the same for the same dot. */
const grain = (x: number, y: number) => {
  const h = Math.sin(x * 127.1 + y * 311.7) * 43758.5453
  // Subtracting the floor keeps negative numbers in range too: -2.3 becomes 0.7.
  return h - Math.floor(h)
}
/**
 * Blends the grain of the four whole-numbered points around a place, so that neighbouring dots get
 * similar values and form patches. Halfway between all four, it is their average. The result stays
 * from 0 to 1, which is why the balls can compare it with limits such as 0.56.
 */
const soft = (x: number, y: number) => {
  const x0 = Math.floor(x)
  const y0 = Math.floor(y)
  const u = x - x0
  const v = y - y0
  const top = grain(x0, y0) * (1 - u) + grain(x0 + 1, y0) * u
  return top * (1 - v) + (grain(x0, y0 + 1) * (1 - u) + grain(x0 + 1, y0 + 1) * u) * v
}

type Ramp = readonly string[]
/** Returns how much lighter or darker a point of the ball is, and maybe the colour ramp to use for that point. */
type Shade = (u: number, v: number) => number | readonly [Ramp, number]

/** `ramp` goes from dark to light. */
const ball =
  (radius: number, ramp: Ramp, shade: Shade = () => 0): Draw =>
  (put) => {
    // The middle is 9.5, between two dots, so the ball is centred on an even number of dots.
    const c = (SIDE - 1) / 2
    for (let y = 0; y < SIDE; y++) {
      for (let x = 0; x < SIDE; x++) {
        const u = (x - c) / radius
        const v = (y - c) / radius
        const flat = u * u + v * v
        // Dots outside the ball stay transparent. This also keeps the square root below from
        // getting a negative number.
        if (flat > 1) continue
        const extra = shade(u, v)
        const [tones, more] = typeof extra === 'number' ? [ramp, extra] : extra
        // The root is how far the surface bulges towards the viewer, and the minus signs brighten
        // the upper left, where `u` and `v` are negative. At the very centre this gives 0.62 *
        // 0.86 + 0.16 = 0.69. With four tones that is step 2.08, so the third tone with a few dots
        // of the fourth.
        const light = (0.62 * Math.sqrt(1 - flat) - 0.46 * u - 0.56 * v) * 0.86 + 0.16 + more
        // Stopping just short of the last index keeps the "+ 1" below inside the ramp: four tones
        // allow 2.999 at most, so index 3 is the highest.
        const step = Math.max(0, Math.min(tones.length - 1.001, light * (tones.length - 1)))
        put(x, y, tones[Math.floor(step) + (isUp(step % 1, x, y) ? 1 : 0)] ?? '')
      }
    }
  }

/** Draws rectangles from a text: "x y width height colour" for each, separated by commas. Later ones lie on top. */
const pieces =
  (text: string): Draw =>
  (put) => {
    for (const piece of text.split(',')) {
      // The fields must be separated by exactly one space, because an extra one would shift the
      // numbers. "0 16 20 4" fills x from 0 to 19 and y from 16 to 19.
      const [x = 0, y = 0, w = 0, h = 0] = piece.trim().split(' ', 4).map(Number)
      const colour = piece.trim().split(' ')[4] ?? ''
      for (let j = 0; j < h; j++) for (let i = 0; i < w; i++) put(x + i, y + j, colour)
    }
  }

const all =
  (...parts: readonly Draw[]): Draw =>
  (put) => {
    // Parts are drawn in the order given, so later ones cover earlier ones.
    for (const part of parts) part(put)
  }

/** Cuts a picture to a circle, so that it looks as round as the planets. */
const inWindow =
  (draw: Draw): Draw =>
  (put) =>
    draw((x, y, colour) => {
      // The dot at 0, 7 is 9.82 from the centre and stays; the one at 0, 6 is 10.12 away and goes.
      // Scenes can therefore fill the whole square without caring about its corners.
      if (Math.hypot(x - 9.5, y - 9.5) < 9.9) put(x, y, colour)
    })

/**
 * An evening sky in three bands of 7, 5 and 8 rows, which fill all 20. It has to come first in a
 * scene, or it would cover what was drawn before it.
 */
const DUSK = '0 0 20 7 #2b2050,0 7 20 5 #5a3566,0 12 20 8 #a85a5c'
/**
 * `PlaceMark` finds a picture by its key here and shows nothing if there is none, so a key must
 * match the milestone's label or its entry in `NAMES`.
 */
export const MARKS: Readonly<Record<string, Draw>> = {
  Home: pieces(
    '4 2 12 17 #3b2418,5 3 10 16 #8c4d22,6 4 8 15 #b9682c,7 5 3 5 #8c4d22,11 5 2 5 #8c4d22,7 12 6 6 #9c5626,12 11 1 1 #ffd98a,2 19 16 1 #5a3a2a',
  ),
  Street: inWindow(
    pieces(
      `${DUSK},0 16 20 4 #3a2a44,5 9 10 8 #e8d3b4,5 9 3 8 #fbeadd,4 8 12 1 #7a2f10,5 7 10 1 #a5401a,6 6 8 1 #c4521c,7 5 6 1 #d9662a,13 3 2 4 #7a2f10,9 13 3 4 #5c2e1c,6 11 2 2 #ffd98a,13 11 2 2 #ffd98a`,
    ),
  ),
  Town: inWindow(
    pieces(
      `${DUSK},1 9 4 11 #4a3a86,1 9 1 11 #6d59b5,5 5 4 15 #5a489c,5 5 1 15 #8571d0,9 10 3 10 #43347a,12 3 4 17 #6a57ae,12 3 1 17 #9a87de,16 8 3 12 #4f3f8e,7 7 1 1 #ffe9a8,7 10 1 1 #ffe9a8,7 13 1 1 #ffd98a,14 5 1 1 #ffe9a8,14 8 1 1 #ffe9a8,14 12 1 1 #ffd98a,3 12 1 1 #ffd98a,17 11 1 1 #ffe9a8,10 13 1 1 #ffd98a,3 15 1 1 #ffe9a8`,
    ),
  ),
  'Next town': inWindow(
    pieces(
      `${DUSK},0 10 20 10 #3f6b4c,0 10 20 1 #6a9a5e,12 7 2 3 #4a3a86,14 8 2 2 #5a489c,9 9 2 1 #6d6884,8 10 4 2 #5d5876,7 12 6 2 #55506e,5 14 10 2 #4d4866,3 16 14 4 #45405c,9 10 1 1 #ffe2a6,9 12 2 1 #ffe2a6,9 15 2 2 #ffe2a6`,
    ),
  ),
  State: inWindow(
    all(pieces(`${DUSK},13 4 3 5 #ffd98a,12 5 5 3 #ffd98a`), (put) => {
      for (let x = 0; x < 20; x++)
        for (let y = 0; y < 20; y++) {
          // y grows downwards, so each dot below a wavy line belongs to that hill, and the first
          // 1.2 dots under the line get a lighter edge. The near hill is tested second, so that it
          // covers the far one.
          const far = 9 - 3.2 * Math.sin(x / 2.9 + 0.2)
          const near = 14 - 2.2 * Math.sin(x / 3.4 + 2.4)
          if (y > far) put(x, y, y - far < 1.2 ? '#8a72c0' : '#5d4a92')
          if (y > near) put(x, y, y - near < 1.2 ? '#7cab62' : '#3f6b4c')
        }
    }),
  ),
  Country: inWindow((put) => {
    // The grain is taken from rounded-down coordinates, so a patch about 4 dots wide and high
    // shares one colour. Adding y / 3 to x makes the edges of the fields slant.
    const fields = ['#7fa56a', '#a9b865', '#d8c47a', '#5f8a58', '#93b072']
    for (let x = 0; x < 20; x++)
      for (let y = 0; y < 20; y++) {
        const river = Math.abs(x - 12 - 3 * Math.sin(y / 3.4))
        put(
          x,
          y,
          river < 1.2
            ? '#5fa8dc'
            : (fields[Math.floor(5 * grain(Math.floor((x + y / 3) / 4), Math.floor(y / 4)))] ?? ''),
        )
      }
    for (const [x, y] of [
      [3, 14],
      [4, 12],
      [6, 11],
      [8, 10],
      [10, 8],
      [13, 7],
      [15, 6],
    ] as const)
      put(x, y, '#c4281c')
    // Drawn last, so that the foot of the pole covers the last dot of the trail at 15, 6.
    pieces('15 3 1 4 #3b2418,16 3 2 2 #e0352a')(put)
  }),
  Ocean: inWindow(
    all(
      pieces(
        `${DUSK},0 12 20 8 #235a86,9 4 1 8 #3b2418,10 5 4 2 #fbeadd,10 7 5 2 #f0cdb2,10 9 6 1 #e0b898,5 11 11 1 #a5401a,6 12 9 1 #7a2f10`,
      ),
      (put) => {
        // Waves of three dots with gaps of three, shifted from row to row: row 13 has dots at x 0
        // to 2 and 6 to 8, row 15 at 4 to 6.
        for (let x = 0; x < 20; x++)
          for (const [y, at] of [
            [13, 0],
            [15, 2],
            [17, 4],
          ] as const)
            if ((x + at) % 6 < 3) put(x, y, '#6db7e0')
      },
    ),
  ),
  World: ball(9.4, ['#0d2250', '#1f4f96', '#3f86cf', '#9fd3f4'], (u, v) =>
    soft(3.2 * u + 9.1, 3.2 * v + 4) > 0.56
      ? [['#133a2c', '#2f6a3d', '#69a550', '#c9dd9a'], 0]
      : Math.abs(v) > 0.84
        ? 0.5
        : 0,
  ),
  Moon: ball(9.4, ['#2c2b3c', '#6d6a7c', '#b2aeb8', '#f4efe4'], (u, v) =>
    soft(3.8 * u + 2, 3.8 * v + 7) > 0.62 ? -0.22 : 0,
  ),
  Venus: ball(9, ['#5c3312', '#a86a24', '#e0ab52', '#fff0c0'], (u, v) => 0.12 * Math.sin(9 * v + 3 * u)),
  Mars: ball(8.6, ['#3f140e', '#8c3216', '#cf5f2a', '#f7b27a'], (u, v) =>
    v < -0.8 ? 0.7 : soft(4 * u + 5, 4 * v + 1) > 0.6 ? -0.2 : 0,
  ),
  Sun: ball(9.6, ['#d9661a', '#f7931e', '#ffc94d', '#fff6cf'], (u, v) => 0.45 - 0.25 * (u * u + v * v)),
  Jupiter: ball(9.6, ['#4c2d22', '#9a6444', '#d3a47c', '#f9e6cd'], (u, v) =>
    Math.hypot(2 * (u - 0.3), 3 * (v - 0.36)) < 0.5
      ? [['#5a1c12', '#a33a20', '#d96a3e', '#f0a070'], 0]
      : 0.16 * Math.sin(12 * v),
  ),
  Saturn: (put) => {
    // Draws one half of a flattened, tilted ring. `v` is measured from a line that rises to the
    // right, and the factor 3.4 squeezes the circle into an ellipse. Dots with `v` above 0 are the
    // lower half, which passes in front of the ball.
    const ring = (isFront: boolean) => {
      for (let x = 0; x < SIDE; x++)
        for (let y = 0; y < SIDE; y++) {
          const u = x - 9.5
          const v = y - 9.5 + 0.32 * (x - 9.5)
          const far = Math.hypot(u, 3.4 * v)
          if (far > 7 && far < 9.9 && v > 0 === isFront) put(x, y, far > 8.8 ? '#8a6a48' : '#e6c896')
        }
    }
    // The order makes the ring go around the ball: far half, ball, near half.
    ring(false)
    ball(5.6, ['#4a3218', '#9c7440', '#d8b376', '#fff0c9'], (_, v) => 0.1 * Math.sin(11 * v))(put)
    ring(true)
  },
  Neptune: ball(8.8, ['#0c1550', '#2440a8', '#4a7ee6', '#b5dcff'], (_, v) => 0.1 * Math.sin(8 * v)),
  Pluto: ball(7, ['#2f241f', '#75604f', '#b59d86', '#f2e4d2'], (u, v) =>
    Math.hypot(u - 0.1, v - 0.2) < 0.42 ? 0.35 : 0,
  ),
  Voyager: inWindow(
    pieces(
      '0 0 20 20 #17123a,3 3 1 1 #fff,16 5 1 1 #bfd0ff,5 16 1 1 #ffe2a6,17 15 1 1 #fff,6 5 8 2 #e8e6f0,7 7 6 1 #b2aeb8,8 8 4 1 #7d7990,9 9 2 5 #c9a05a,2 11 7 1 #8a86a0,11 11 6 1 #8a86a0,12 12 3 2 #d9b26a,2 10 2 3 #b2aeb8,9 14 2 3 #7d7990,9 3 2 2 #7d7990',
    ),
  ),
  'Alpha Cen': inWindow((put) => {
    pieces('0 0 20 20 #17123a,2 14 1 1 #fff,17 3 1 1 #bfd0ff,15 17 1 1 #ffe2a6')(put)
    for (const [cx, cy, size, core, glow] of [
      [7, 8, 6, '#fff8dc', '#ffc46b'],
      [14, 13, 4, '#fff', '#ff9a6b'],
    ] as const) {
      // The arms of each star: with size 6 they span 13 dots. The middle three take the core
      // colour, and the four diagonal dots below complete a core of 3 by 3.
      for (let i = -size; i <= size; i++) {
        put(cx + i, cy, Math.abs(i) < 2 ? core : glow)
        put(cx, cy + i, Math.abs(i) < 2 ? core : glow)
      }
      for (const [dx, dy] of [
        [1, 1],
        [-1, 1],
        [1, -1],
        [-1, -1],
      ] as const)
        put(cx + dx, cy + dy, core)
    }
  }),
  Beyond: inWindow((put) => {
    for (let x = 0; x < SIDE; x++)
      for (let y = 0; y < SIDE; y++) {
        const u = x - 9.5
        // Stretching and tilting the distance makes the round spiral look like a disc seen at an
        // angle.
        const v = 1.7 * (y - 9.5) + 0.5 * (x - 9.5)
        const far = Math.hypot(u, v)
        // Doubling the angle gives two arms, and subtracting a share of the distance winds them
        // up. The result runs from 0 between the arms to 1 along them.
        const arm = 0.5 + 0.5 * Math.cos(2 * Math.atan2(v, u) - 0.75 * far)
        const light = Math.exp(-far / 3) * 1.5 + arm * Math.exp(-far / 6.5) * 0.9
        // The cap keeps the index at 5 or less, the last of the six colours. A light of 0.5 gives
        // step 2.1: the third colour, with 2 dots in 16 of the fourth.
        const step = Math.min(4.99, light * 4.2)
        put(
          x,
          y,
          ['#17123a', '#3c2a74', '#7a4fb8', '#e08ac0', '#ffe2b0', '#fff'][
            Math.floor(step) + (isUp(step % 1, x, y) ? 1 : 0)
          ] ?? '',
        )
      }
  }),
}
