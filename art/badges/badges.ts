// The sixty rank badges as pieces of metal, ribbon and gem. Low ranks wear a bar with four gems in a row; from gold on,
// the four gems sit on a medal. A rank's pips are the gems that shine, its grade shows as points around the metal.
import type { Lch, Piece } from '../relief.ts'
import type { Flat } from '../solid/shapes.ts'

const RIBBON: Lch = [0.5, 0.15, 300]
const STRIPE: Lch = [0.86, 0.03, 305]
const SOCKET: Lch = [0.27, 0.05, 300]

interface Metal {
  /** Of the grades I, II and III. */
  widths: readonly [number, number, number]
  metal: Lch
  /** The colour towards the right edge. */
  right?: Lch
  gem: Lch
  bar?: true
}
const METALS = {
  bronze: { bar: true, widths: [146, 140, 140], metal: [0.64, 0.12, 50], gem: [0.8, 0.14, 170] },
  silver: { bar: true, widths: [138, 138, 138], metal: [0.8, 0.02, 285], gem: [0.68, 0.17, 258] },
  gold: { widths: [92, 92, 92], metal: [0.83, 0.15, 86], gem: [0.63, 0.22, 18] },
  platinum: { widths: [88, 88, 88], metal: [0.87, 0.035, 195], gem: [0.72, 0.17, 155] },
  diamond: { widths: [78, 79, 80], metal: [0.68, 0.15, 240], right: [0.7, 0.18, 335], gem: [0.95, 0.03, 220] },
} satisfies Record<string, Metal>
type Name = keyof typeof METALS
type Grade = 1 | 2 | 3

/** Points about a middle, the first above it. */
const around = (x: number, y: number, count: number, radius: number | ((i: number) => number), from = 0): Flat[] =>
  Array.from({ length: count }, (_, i) => {
    const a = from + (2 * Math.PI * i) / count
    const r = typeof radius === 'function' ? radius(i) : radius
    return [x + r * Math.sin(a), y - r * Math.cos(a)]
  })
const disc = (x: number, y: number, r: number) => around(x, y, 64, r)
const rectangle = (x0: number, y0: number, x1: number, y1: number): Flat[] => [
  [x0, y0],
  [x1, y0],
  [x1, y1],
  [x0, y1],
]

const CORNERS = [
  [1, -1],
  [1, 1],
  [-1, 1],
  [-1, -1],
] as const
/** A box with round corners. */
const rounded = (x: number, y: number, half: number, high: number, r: number): Flat[] =>
  CORNERS.flatMap(([sx, sy], i) => around(x + sx * (half - r), y + sy * (high - r), 16, r).slice(4 * i, 4 * i + 5))
const deeper = ([l, c, h]: Lch): Lch => [l - 0.13, c * 1.1, h]

const gems = (places: readonly Flat[], r: number, pips: number, gem: Lch): Piece[] =>
  places.flatMap(([x, y], i): Piece[] => {
    const socket: Piece = { outline: disc(x, y, r + 1.4), colour: SOCKET, bevel: 1, gloss: 0, gap: 0 }
    return i < pips ? [socket, { outline: disc(x, y, r), colour: gem, bevel: r * 0.9, gloss: 1.2, gap: 0 }] : [socket]
  })

/** Points above and below a bar, by its grade: how far to the side, how high. */
const CRESTS: Readonly<Record<Grade, readonly Flat[]>> = {
  1: [],
  2: [
    [-27, 10],
    [0, 35],
    [27, 10],
  ],
  3: [
    [-50, 10],
    [-38, 32],
    [-20, 19],
    [0, 35],
    [20, 19],
    [38, 32],
    [50, 10],
  ],
}

/** A bar on a ribbon: 72 high. */
function bar({ metal, gem }: Metal, width: number, grade: Grade, pips: number, pointed: boolean): Piece[] {
  const x = width / 2
  const y = 36
  const both = (points: readonly Flat[]) => [points, points.map(([u, v]): Flat => [2 * x - u, v])]
  const tails = both([
    [3, 21],
    [34, 21],
    [34, 51],
    [3, 51],
    [13, 36],
  ])
  const stripes = both([
    [9.6, 31],
    [34, 31],
    [34, 41],
    [9.6, 41],
    [13, 36],
  ])
  const plate = (half: number, high: number): Flat[] =>
    pointed
      ? [
          [x - half - 4, y],
          [x - half + high / 2, y - high],
          [x + half - high / 2, y - high],
          [x + half + 4, y],
          [x + half - high / 2, y + high],
          [x - half + high / 2, y + high],
        ]
      : rounded(x, y, half, high, 11)
  const crests = [1, -1].map((side) => CRESTS[grade].map(([u, v]): Flat => [x + u, y - side * v]))
  return [
    ...tails.map((outline): Piece => ({ outline, colour: RIBBON, bevel: 1.2, gloss: 0.1 })),
    ...stripes.map((outline): Piece => ({ outline, colour: STRIPE, bevel: 0.6, gloss: 0.1, gap: 0 })),
    ...crests.filter((outline) => outline.length).map((outline): Piece => ({ outline, colour: metal, gap: 1 })),
    { outline: plate(54, 21), colour: metal, bevel: 4, gap: 0.5 },
    { outline: plate(50, 15.5), colour: deeper(metal), bevel: 1.5, gap: 0 },
    ...gems(
      [-36, -12, 12, 36].map((u): Flat => [x + u, y]),
      9.6,
      pips,
      gem,
    ),
  ]
}

/** The outline of a medal around its middle (x, y), about `r` away from it. */
const MEDALS: Partial<Record<Name, (x: number, y: number, r: number) => readonly Flat[]>> = {
  platinum: (x, y, r) => around(x, y, 8, r * 1.05, Math.PI / 8),
  diamond: (x, y, r) => [
    [x, y - r * 1.14],
    [x + r * 0.95, y],
    [x, y + r * 1.14],
    [x - r * 0.95, y],
  ],
}

/** A medal on a ribbon: 144 high. */
function medal({ metal, right, gem }: Metal, width: number, grade: Grade, pips: number, name: Name): Piece[] {
  const x = width / 2
  const y = 95
  const shape = MEDALS[name] ?? disc
  const colours = { colour: metal, right }
  const deep = { colour: deeper(metal), right: right && deeper(right) }
  const points = { 1: 0, 2: 4, 3: 8 }[grade]
  /** How far each corner lies from the middle. The tips reach as far as the badge's rectangle lets them. */
  const reach = (i: number) => {
    const a = ((i / 2 + 0.5) * 2 * Math.PI) / points
    return i % 2 ? 34 : Math.min(57, (width / 2 - 1.5) / Math.abs(Math.sin(a)), 47 / Math.abs(Math.cos(a)))
  }
  const rays = points ? [{ outline: around(x, y, points * 2, reach, Math.PI / points), ...deep, gap: 1 }] : []
  const clasps = Array.from({ length: grade }, (_, i) => rounded(x, 21 + 11 * i, 26, 3.6, 2))
  const [ring, size] = name === 'diamond' ? [16, 10] : [17.6, 11.6]
  return [
    { outline: rectangle(x - 21, 5, x + 21, 66), colour: RIBBON, bevel: 1.2, gloss: 0.1 },
    { outline: rectangle(x - 7, 5, x + 7, 66), colour: STRIPE, bevel: 0.6, gloss: 0.1, gap: 0 },
    { outline: rounded(x, 8, 29, 5.5, 5), ...colours, bevel: 3 },
    ...clasps.map((outline): Piece => ({ outline, ...colours, bevel: 2, gap: 1 })),
    ...rays,
    { outline: shape(x, y, 40), ...colours, bevel: 4, gap: 1 },
    { outline: shape(x, y, 35), ...deep, bevel: 1.5, gap: 0 },
    ...gems(around(x, y, 4, ring), size, pips, gem),
    { outline: disc(x, y, 4.6), ...colours, bevel: 3, gap: 0 },
  ]
}

interface Badge {
  name: string
  w: number
  h: number
  pieces: readonly Piece[]
}

/** Every badge in level order. */
export const BADGES: readonly Badge[] = (Object.keys(METALS) as Name[]).flatMap((metal) =>
  ([1, 2, 3] as const).flatMap((grade) =>
    [1, 2, 3, 4].map((pips): Badge => {
      const row: Metal = METALS[metal]
      const name = `${metal}-${grade}-${pips}`
      // One pixel narrower, so that the gold badges start where readers of the sheet expect them.
      const w = row.widths[(grade - 1) as 0 | 1 | 2] - (name === 'silver-3-4' ? 1 : 0)
      return row.bar
        ? { name, w, h: 72, pieces: bar(row, w, grade, pips, metal === 'silver') }
        : { name, w, h: 144, pieces: medal(row, w, grade, pips, metal) }
    }),
  ),
)
