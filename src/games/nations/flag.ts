// Draws a nation's flag as SVG, 30 units wide and 20 high.

import { readAs } from '#common/shape.ts'
import { type FlagEmblem, type FlagField, FlagShape, type FlagSpec } from './nation.ts'

/**
 * It has no emblem, so only the cloth is drawn.
 */
const UNKNOWN: FlagSpec = { field: 'plain', colors: ['#6b6478'] }

/**
 * Always three, so that each cloth can be called alike; `flagSvg` fills the missing ones with
 * empty texts.
 */
type Colors = readonly [string, string, string]

/**
 * `flagSvg` takes `cloth` out of its object before calling it, so a cloth must not use `this`.
 */
interface Field {
  cloth(colors: Colors): string
  /** Where the emblem is, its size, and which of the flag's colours is behind it. */
  readonly emblem: readonly [x: number, y: number, r: number, behind: 0 | 1 | 2]
}

const box = (color: string, x: number, y: number, w: number, h: number): string =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="${color}"/>`
const shape = (color: string, points: string): string => `<polygon points="${points}" fill="${color}"/>`
const whole = (color: string): string => box(color, 0, 0, 30, 20)

/**
 * Each cloth fills the whole 30 by 20 area. Later shapes cover earlier ones, so the order within a
 * cloth matters.
 */
const FIELDS: Readonly<Record<FlagField, Field>> = {
  plain: { cloth: ([a]) => whole(a), emblem: [15, 10, 4.6, 0] },
  h2: { cloth: ([a, b]) => box(a, 0, 0, 30, 10) + box(b, 0, 10, 30, 10), emblem: [15, 10, 4.6, 0] },
  h3: {
    // The bands overlap by 0.01: the first ends at 6.67 and the second begins at 6.66. This keeps
    // rounding from leaving a thin gap between them.
    cloth: ([a, b, c]) => box(a, 0, 0, 30, 6.67) + box(b, 0, 6.66, 30, 6.68) + box(c, 0, 13.33, 30, 6.67),
    emblem: [15, 10, 3, 1],
  },
  v2: { cloth: ([a, b]) => box(a, 0, 0, 15, 20) + box(b, 15, 0, 15, 20), emblem: [15, 10, 4.6, 0] },
  v3: {
    cloth: ([a, b, c]) => box(a, 0, 0, 10, 20) + box(b, 10, 0, 10, 20) + box(c, 20, 0, 10, 20),
    emblem: [15, 10, 3.6, 1],
  },
  cross: { cloth: ([a, b]) => whole(a) + box(b, 8, 0, 4, 20) + box(b, 0, 8, 30, 4), emblem: [10, 10, 1.6, 1] },
  saltire: {
    cloth: ([a, b]) => `${whole(a)}<path d="M0 0L30 20M30 0L0 20" stroke="${b}" stroke-width="3.4"/>`,
    emblem: [15, 10, 2.4, 1],
  },
  canton: { cloth: ([a, b]) => whole(a) + box(b, 0, 0, 13, 10), emblem: [6.5, 5, 3, 1] },
  border: { cloth: ([a, b]) => whole(b) + box(a, 2.4, 2.4, 25.2, 15.2), emblem: [15, 10, 4.6, 0] },
  hoist: {
    // The triangle comes last, over both bands, with its tip at 13,10. The emblem sits near its
    // centre of gravity, a third of the way in.
    cloth: ([a, b, c]) => box(a, 0, 0, 30, 10) + box(b, 0, 10, 30, 10) + shape(c, '0,0 13,10 0,20'),
    emblem: [4.4, 10, 2.8, 2],
  },
  diagonal: {
    cloth: ([a, b]) => shape(a, '0,0 30,0 0,20') + shape(b, '30,0 30,20 0,20'),
    emblem: [15, 10, 4.6, 0],
  },
  quarters: {
    cloth: ([a, b]) => box(a, 0, 0, 15, 10) + box(a, 15, 10, 15, 10) + box(b, 15, 0, 15, 10) + box(b, 0, 10, 15, 10),
    emblem: [15, 10, 4.6, 0],
  },
}

/**
 * A point at an angle in radians from a centre. SVG's y grows downwards, so angles turn clockwise
 * and -π/2 points up.
 */
const around = (x: number, y: number, angle: number, distance: number): string =>
  `${(x + distance * Math.cos(angle)).toFixed(2)},${(y + distance * Math.sin(angle)).toFixed(2)}`

/**
 * Ten corners, 36 degrees apart, alternate between the full radius and 0.42 of it, beginning at
 * the top. At 15,10 with radius 4.6, the first is 15.00,5.40 and the second 16.14,8.44.
 */
const star = (color: string, x: number, y: number, r: number): string =>
  shape(
    color,
    Array.from({ length: 10 }, (_, k) => around(x, y, (k * Math.PI) / 5 - Math.PI / 2, k % 2 ? 0.42 * r : r)).join(' '),
  )
const disc = (color: string, x: number | string, y: number | string, r: number): string =>
  `<circle cx="${x}" cy="${y}" r="${r.toFixed(2)}" fill="${color}"/>`

/**
 * `behind` is the colour of the cloth under the emblem; only the moon needs it.
 */
type DrawEmblem = (color: string, x: number, y: number, r: number, behind: string) => string

const EMBLEMS: Readonly<Record<FlagEmblem, DrawEmblem>> = {
  star,
  stars: (color, x, y, r) =>
    star(color, x - 1.25 * r, y + 0.15 * r, 0.55 * r) +
    star(color, x, y - 0.25 * r, 0.55 * r) +
    star(color, x + 1.25 * r, y + 0.15 * r, 0.55 * r),
  sun: (color, x, y, r) => {
    // Twelve rays, 30 degrees apart. Each is a triangle whose foot starts at 0.62 of the radius,
    // which leaves a ring of cloth around the disc of 0.5.
    const rays = Array.from({ length: 12 }, (_, k) => (k * Math.PI) / 6).map((angle) => {
      const foot = [angle - 0.13, angle + 0.13].map((side) => around(x, y, side, 0.62 * r))
      return shape(color, `${foot[0]} ${around(x, y, angle, 1.05 * r)} ${foot[1]}`)
    })
    return disc(color, x, y, 0.5 * r) + rays.join('')
  },
  // The crescent is no real cut-out: a smaller disc in the cloth's colour covers the upper right
  // of the moon, so it must be drawn second. With radius 4.6, the moon measures 3.68 and the
  // covering disc 2.94, moved 1.55 right and 0.44 up.
  moon: (color, x, y, r, behind) => {
    const size = 0.8 * r
    const cut = disc(behind, (x + 0.42 * size).toFixed(2), (y - 0.12 * size).toFixed(2), 0.8 * size)
    return disc(color, x, y, size) + cut
  },
  circle: (color, x, y, r) => disc(color, x, y, 0.78 * r),
  diamond: (color, x, y, r) => shape(color, `${x},${y - r} ${x + 0.72 * r},${y} ${x},${y + r} ${x - 0.72 * r},${y}`),
  cross: (color, x, y, r) =>
    box(color, x - 0.18 * r, y - 0.85 * r, 0.36 * r, 1.7 * r) +
    box(color, x - 0.85 * r, y - 0.18 * r, 1.7 * r, 0.36 * r),
}

/**
 * Needs an entry for each sign in the pattern that `flagSvg` replaces, since a sign without one
 * would vanish from the title.
 */
const ESCAPED: Readonly<Record<string, string>> = { '<': '&lt;', '>': '&gt;', '&': '&amp;', '"': '&quot;' }

interface FlagOptions {
  /** The name that screen readers say. */
  readonly title?: string
  /** The picture's width and height in pixels. */
  readonly px?: readonly [number, number]
}

/** Returns the flag as SVG text. If the input is not a flag, the picture is plain grey cloth. */
export function flagSvg(flag: unknown, { title, px }: FlagOptions = {}): string {
  // From here on, only what `readAs` returned is drawn, not the input itself. An emblem without a
  // colour becomes white.
  const { field, colors, emblem, emblemColor = '#ffffff' } = readAs(FlagShape, flag) ?? UNKNOWN
  const { cloth, emblem: place } = FIELDS[field]
  const [a = '', b = '', c = ''] = colors
  const [x, y, r, behind] = place
  // SVG paints in document order, so the emblem must follow the cloth.
  const parts = [
    title ? `<title>${title.replace(/[<>&"]/g, (sign) => ESCAPED[sign] ?? '')}</title>` : '',
    cloth([a, b, c]),
    emblem ? EMBLEMS[emblem](emblemColor, x, y, r, colors[behind] ?? a) : '',
  ]
  const size = px ? ` width="${px[0]}" height="${px[1]}"` : ''
  // The picture is stretched to fill its box, so a size that isn't 3 to 2 distorts the flag
  // instead of leaving margins.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 20"${size} preserveAspectRatio="none" shape-rendering="geometricPrecision">${parts.join('')}</svg>`
}

/** Returns the flag as a data URL, a picture of 60 by 40 pixels. */
export const flagDataUrl = (flag: unknown): string =>
  `data:image/svg+xml;charset=utf-8,${encodeURIComponent(flagSvg(flag, { px: [60, 40] }))}`
