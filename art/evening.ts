// The evening sky at the top of the lock screen and of task pages: node scripts/run.mjs art/evening.ts
// The sky is dithered between a few colours, hills stand before it, a light burns in one house. The nearest hill is
// transparent and shows the screen's own background, so the picture ends without an edge in every theme.
import { writeFileSync } from 'node:fs'
import { pngOf } from './solid/png.ts'

const WIDTH = 103
const HEIGHT = 74

const SKY = ['1d1433', '33204f', '5b2f66', '96436a', 'd1664f', 'f0a45a']
const FAR = 6
const NEAR = 7
const SUN = 8
const STAR = 9
const LAMP = 10
const CLEAR = 11
const COLOURS = [...SKY, '4a2a5e', '2c1a40', 'fbe3b0', 'd9c8ea', 'fbd27a']

/** How early each dot of a 4 by 4 square takes the next colour, in sixteenths. */
const DITHER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5]

/** Heights from the lower edge; each hill hides those listed before it. */
const HILLS = [
  { colour: FAR, height: (x: number) => 13 + 4 * Math.sin(x / 17) + 2 * Math.sin(x / 6 + 1) },
  { colour: NEAR, height: (x: number) => 8 + 3 * Math.sin(x / 11 + 2) + 2 * Math.sin(x / 23) },
  // Firs along the ridge.
  { colour: CLEAR, height: (x: number) => 4 + 2 * Math.sin(x / 14 + 4) + ([0, 0, 0, 1, 3, 1][x % 9] ?? 0) },
]
const STARS = [
  [4, 13],
  [30, 4],
  [35, 12],
  [67, 5],
  [75, 13],
  [88, 7],
  [97, 3],
] as const
const HOUSE = [31, HEIGHT - 5] as const

function colourAt(x: number, y: number): number {
  const hill = HILLS.findLast(({ height }) => y >= HEIGHT - height(x))
  if (hill) return hill.colour
  if ((x - WIDTH * 0.76) ** 2 + (y - HEIGHT + 17) ** 2 < 36) return SUN
  const step = (y / (HEIGHT - 8)) * (SKY.length - 1) + (DITHER[(y % 4) * 4 + (x % 4)] ?? 0) / 16 - 0.5
  return Math.min(SKY.length - 1, Math.max(0, Math.round(step)))
}

const px = Uint8Array.from({ length: WIDTH * HEIGHT }, (_, at) => colourAt(at % WIDTH, Math.floor(at / WIDTH)))
const dot = (x: number, y: number, colour: number) => {
  px[y * WIDTH + x] = colour
}
for (const [x, y] of STARS) dot(x, y, STAR)
for (const x of [HOUSE[0], HOUSE[0] + 1]) dot(x, HOUSE[1], LAMP)

const palette = COLOURS.map((hex) => [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)))
writeFileSync('public/brand/evening.png', pngOf({ w: WIDTH, h: HEIGHT, px }, [...palette, [0, 0, 0, 0]]))
