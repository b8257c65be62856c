// What the network's own people have painted on the shared canvas, so that nobody starts on a blank one.
import { neighbourKey, writeRecord } from '../neighbours.ts'
import { housePayees } from '../services/reader/names/names.ts'
import type { World } from '../world.ts'

/** The colour of a dot, counted from the picture's top left corner; undefined leaves the canvas as it is. */
type Painter = (x: number, y: number) => string | undefined

interface Picture {
  readonly by: string
  readonly at: readonly [x: number, y: number]
  readonly size: readonly [width: number, height: number]
  readonly colour: Painter
}

const RECORD_PIXELS = 2000
/** How close to the next tone, from 0 to 1, each dot of a 2 by 2 square must be to take it. */
const DOTS = [0.2, 0.7, 0.95, 0.45]
const SKY = ['#2b1d5c', '#5a2f86', '#a83f86', '#f06a5a', '#ffb052', '#ffe08a']
const SEA = ['#7a3a7e', '#3b2c74', '#1d1c54', '#12123c']
const FLAGS = ['#ff0000', '#ff8040', '#ffff00', '#00a040', '#0080ff', '#8000ff']
const LETTERS: Readonly<Record<string, string>> = {
  G: '745557',
  M: '577555',
  ' ': '000000',
  F: '746444',
  R: '757655',
  O: '755557',
  T: '722222',
  H: '557555',
  E: '746447',
  N: '655555',
  '!': '222202',
}

/** Blends one tone into the next with dots, as in old prints. */
function toned(tones: readonly string[], share: number, x: number, y: number): string | undefined {
  const tone = share * (tones.length - 1)
  const isNext = tone % 1 > (DOTS[(y & 1) * 2 + (x & 1)] ?? 1)
  return tones[Math.min(tones.length - 1, Math.floor(tone) + (isNext ? 1 : 0))]
}

/** Rows of letters, each a colour; a blank leaves what is there. */
const sprite =
  (rows: readonly string[], colours: Readonly<Record<string, string>>, side = 1): Painter =>
  (x, y) =>
    colours[rows[Math.floor(y / side)]?.[Math.floor(x / side)] ?? ' ']

/** Letters of 3 by 6 dots. Each digit in `LETTERS` is a row, and its three bits are the dots. */
const written =
  (text: string, colour: string, side: number): Painter =>
  (x, y) => {
    const i = Math.floor(x / side)
    const j = Math.floor(y / side)
    const row = Number(LETTERS[text[Math.floor(i / 4)] ?? ' ']?.[j] ?? 0)
    return i >= 0 && i % 4 < 3 && (row >> (2 - (i % 4))) & 1 ? colour : undefined
  }

const HORIZON = 48
const SUN = [88, 44] as const
const boat = sprite(
  ['     w    ', '    ww    ', '   www w  ', '  wwww ww ', ' wwwww www', '     k    ', 'bbbbbbbbbb', ' bbbbbbbb '],
  { w: '#ffffff', k: '#804000', b: '#800000' },
  2,
)
const lighthouse = sprite(
  ['  rr  ', ' ryyr ', ' yyyy ', ' rrrr ', ' wwww ', ' wwww ', ' rrrr ', ' rrrr ', ' wwww ', 'wwwwww'],
  { r: '#c8283c', w: '#f5e5d8', y: '#ffff80' },
  2,
)

const evening: Painter = (x, y) => {
  const near = boat(x - 34, y - 50) ?? lighthouse(x - 124, y - 31)
  if (near) return near
  if (y > HORIZON) {
    const isGlint = Math.abs(x - SUN[0]) < 5 + (y - HORIZON) / 2 && (y * 5 + Math.floor(x / 3)) % 4 < 2
    return isGlint ? '#ffd27a' : toned(SEA, (y - HORIZON) / 32, x, y)
  }
  const far = Math.hypot(x - SUN[0], y - SUN[1])
  if (far < 15) return far < 12 ? '#fff2b8' : '#ffd27a'
  // The hills on both sides go down to the water.
  const slope = Math.max(0, x < SUN[0] ? x - 44 : 134 - x)
  const hill = 36 - 5 * Math.sin(x / 13) - 3 * Math.sin(x / 5 + 2) + slope
  if (y > hill) return y - hill < 2 ? '#6a3a78' : '#34205c'
  return toned(SKY, y / HORIZON, x, y)
}

const greeting = written('GM FROM THE NORTH!', '#ffffff', 2)
const heart = [' rr rr ', 'rwrrrrr', 'rrrrrrr', ' rrrrr ', '  rrr  ', '   r   ']

const PICTURES: readonly Picture[] = [
  { by: 'Kofi', at: [8, 30], size: [144, 80], colour: evening },
  {
    by: 'Wanja',
    at: [8, 10],
    size: [156, 18],
    colour: (x, y) => greeting(x - 7, y - 3) ?? FLAGS[Math.floor((x + y) / 11) % FLAGS.length],
  },
  ...['#ff0080', '#ff0000', '#ff00ff', '#ff8040'].map((r, i) => ({
    by: 'Juno',
    at: [160 + 18 * i, 36 + 4 * (i % 2)] as const,
    size: [14, 12] as const,
    colour: sprite(heart, { r, w: '#ffffff' }, 2),
  })),
  // Somebody began this one and left it.
  {
    by: 'Ines',
    at: [170, 70],
    size: [60, 26],
    colour: (x, y) => (y === Math.round(13 + 12 * Math.sin(x / 5)) ? '#00ffff' : undefined),
  },
]

/** Paints the pictures, and pays for every pixel as everybody does. */
export async function paintTheCanvas(world: World): Promise<void> {
  const payee = world.main.lockOf(housePayees(world).payTo)
  for (const { by, at, size, colour } of PICTURES) {
    const [width, height] = size
    const pixels = Array.from(
      { length: width * height },
      (_, i) => [i % width, Math.floor(i / width)] as const,
    ).flatMap(([x, y]) => {
      const dot = colour(x, y)
      return dot ? [[x + at[0], y + at[1], dot] as const] : []
    })
    for (let i = 0; i < pixels.length; i += RECORD_PIXELS) {
      const px = pixels.slice(i, i + RECORD_PIXELS)
      const record = { p: 'morvik-assert', type: 'paint', payload: { px, pay: 'self' } }
      await writeRecord(world, neighbourKey(by), record, { script: payee, satoshis: px.length })
    }
  }
}
