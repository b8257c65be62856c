// The pictures of apps that have a brand: two to six pieces each, of bone and one colour. They are the line drawings of
// `#ui/icons` made solid: where a drawing has a line, a picture has a gap. That way both look right side by side.
import { VYK_SPRITE } from '#ui/vyk/vyk-sprite.ts'
import type { Lch } from '../relief.ts'

/** Everything on a square of 24 units. */
export interface Shape {
  /**
   * A filled path becomes one outline, where a line inside another is a hole. A stroked path
   * becomes a separate round-ended outline for each straight part. Letters other than M L H V Q A
   * Z throw, and numbers must not be written with an exponent, since the reader would split them
   * in two.
   */
  path: string
  /** Drawn with a round pen of this width; filled without one. */
  stroke?: number
  colour: Lch
  /** The colour towards the right edge. */
  right?: Lch
  /** How wide a gap it cuts around itself, out of the pieces before it. */
  gap?: number
  /** Width of its rounded edge. */
  bevel?: number
}

/**
 * Each picture but `zez` takes this for at least one piece, so a new value here changes nearly the
 * whole set.
 */
const BONE: Lch = [0.9, 0.02, 305]
/**
 * For marks that lie on a piece; all of them are drawn with gap 0, so they cut nothing out of what
 * is below.
 */
const INK: Lch = [0.24, 0.04, 300]
const CORAL: Lch = [0.69, 0.17, 22]
const VYK: Lch = [0.73, 0.17, 52]
const GOLD: Lch = [0.82, 0.14, 88]
const LIME: Lch = [0.79, 0.16, 135]
const MINT: Lch = [0.77, 0.14, 165]
const ICE: Lch = [0.81, 0.1, 205]
const INDIGO: Lch = [0.67, 0.15, 272]
const SKY: Lch = [0.72, 0.13, 245]
const ORCHID: Lch = [0.69, 0.15, 300]
const ROSE: Lch = [0.72, 0.16, 358]
const SILVER: Lch = [0.74, 0.03, 285]

/**
 * A rectangle with round corners, clockwise from the top left. For box(4.5, 9.4, 5, 5.2, 0.5) the
 * pen starts at 5 9.4, runs to 9 9.4 and turns the first corner to 9.5 9.9. Keep `r` above 0,
 * because an arc between two equal points divides by zero, and at most half the shorter side, or
 * the edges run backwards.
 */
const box = (x: number, y: number, width: number, height: number, r = 1.2) =>
  `M${x + r} ${y}H${x + width - r}A${r} ${r} 0 0 1 ${x + width} ${y + r}V${y + height - r}A${r} ${r} 0 0 1 ${x + width - r} ${y + height}H${x + r}A${r} ${r} 0 0 1 ${x} ${y + height - r}V${y + r}A${r} ${r} 0 0 1 ${x + r} ${y}Z`
/**
 * Two half circles, because an arc that ends where it starts has no direction. disc(12, 12, 5)
 * goes from 7 12 over the top to 17 12 and back below.
 */
const disc = (x: number, y: number, r: number) =>
  `M${x - r} ${y}A${r} ${r} 0 0 1 ${x + r} ${y}A${r} ${r} 0 0 1 ${x - r} ${y}Z`
/**
 * A point around the centre 12 12 as text for a path, with the angle clockwise from the top:
 * polar(6.2, 0) is "12.00 5.80". Two decimals are enough, as a hundredth of a unit is 0.08 of a
 * pixel in the finished picture.
 */
const polar = (r: number, degrees: number) =>
  [12 + r * Math.sin((degrees * Math.PI) / 180), 12 - r * Math.cos((degrees * Math.PI) / 180)]
    .map((v) => v.toFixed(2))
    .join(' ')
/**
 * Here `y` is the foot, not the top as in `box`. The half-round head is part of the height, so the
 * height must be at least half the width. arch(10.6, 21, 2.8, 5) has straight sides up to 17.4 and
 * its top at 16.
 */
const arch = (x: number, y: number, width: number, height: number) =>
  `M${x} ${y}V${y - height + width / 2}A${width / 2} ${width / 2} 0 0 1 ${x + width} ${y - height + width / 2}V${y}Z`

/** The mascot's head as it looks in the app, a square for each pixel. */
const vykPixels = (letters: string) =>
  VYK_SPRITE.flatMap((row, y) =>
    [...row].map((pixel, x) => (letters.includes(pixel) ? `M${3 + 2 * x} ${3 + 2 * y}h2v2h-2z` : '')),
  ).join('')

/**
 * Holes for the wall of `zez`, joined to its path. The numbers in the lists are the middles of the
 * openings, and the rows get shorter as the wall steps back. The last one in the top row stands at
 * 11.2 instead of 11.5, which leaves it some wall on the right. An opening outside the wall's
 * outline would add a piece instead of a hole.
 */
const openings = [
  ...[4.9, 8.2, 11.5, 14.8, 18.1].map((x) => arch(x - 0.9, 20, 1.8, 3.4)),
  ...[4.9, 8.2, 11.5, 14.8].map((x) => arch(x - 0.9, 14.6, 1.8, 3.2)),
  ...[4.9, 8.2, 11.5].map((x) => arch(x - 0.9, 9.4, 1.8, 2.8)),
  ...[4.9, 8.2, 11.2].map((x) => `M${x - 0.5} 3.9h1v1h-1z`),
].join('')

/**
 * The key is the name that make.ts accepts as an argument and puts in the file name. Pieces go
 * from back to front: a later one cuts its gap out of those before it, so their order is part of
 * the picture. Gap 0 lays a piece directly on the others; a missing gap means 1.2 units.
 */
export const BRANDS: Readonly<Record<string, readonly Shape[]>> = {
  ombrick: [
    { path: 'M5.7 3H13V8.2H4.5V4.2A1.2 1.2 0 0 1 5.7 3Z', colour: [0.84, 0.1, 40] },
    { path: 'M14.4 3L19.5 8.2H14.4Z', colour: BONE },
    { path: box(4.5, 9.4, 5, 5.2, 0.5), colour: [0.74, 0.15, 28] },
    { path: box(10.7, 9.4, 8.8, 5.2, 0.5), colour: [0.72, 0.16, 26] },
    { path: box(4.5, 15.8, 8.8, 5.2, 0.8), colour: [0.61, 0.18, 12] },
    { path: box(14.5, 15.8, 5, 5.2, 0.8), colour: [0.59, 0.18, 8] },
  ],
  glimwicks: [
    { path: vykPixels('ab'), colour: [0.48, 0.12, 300], gap: 0, bevel: 0.15 },
    { path: vykPixels('d'), colour: VYK, gap: 0, bevel: 0.15 },
    { path: vykPixels('cfg'), colour: BONE, gap: 0, bevel: 0.15 },
    { path: `${vykPixels('e')}M9 17H11V19H9Z`, colour: INK, gap: 0, bevel: 0.15 },
  ],
  morvik: [
    { path: 'M16.2 21V14.6A1.6 1.6 0 0 0 13 13V9.9A5 5 0 0 1 21 14V21H17.6Z', colour: BONE },
    { path: 'M3 21V14.2A5.2 5.2 0 0 1 13.4 14.2V21H10V14.2A1.8 1.8 0 0 0 6.4 14.2V21Z', colour: ROSE },
    { path: disc(8.2, 5, 2.6), colour: ROSE },
    { path: disc(16, 5, 2.6), colour: BONE },
  ],
  varnok: [
    { path: 'M10 2.6H18.4A2.6 2.6 0 0 1 21 5.2V12A2.6 2.6 0 0 1 18.4 14.6H10Z', colour: BONE },
    {
      path: 'M5.6 6.4H14.8A2.6 2.6 0 0 1 17.4 9V15.4A2.6 2.6 0 0 1 14.8 18H10L5.8 21.6V18H5.6A2.6 2.6 0 0 1 3 15.4V9A2.6 2.6 0 0 1 5.6 6.4Z',
      colour: SKY,
    },
    { path: 'M7.4 9.8L10.2 14.6L13 9.8', stroke: 2, colour: INK, gap: 0 },
  ],
  zez: [
    {
      path: `M3 21V3H12L13 6L15.4 6.6L16.2 10L18.6 10.8L19.2 14.4L21 15.4V21Z${openings}`,
      colour: [0.9, 0.05, 85],
      right: [0.62, 0.09, 62],
    },
    {
      path: 'M3 5.6H12.4V6.3H3ZM3 10H15.9V10.7H3ZM3 15.2H20.4V15.9H3Z',
      colour: [0.95, 0.03, 90],
      right: [0.78, 0.07, 72],
      gap: 0,
    },
  ],
  moskel: [
    { path: 'M12 15.8L15.8 21.4H8.2Z', colour: BONE },
    { path: 'M3.4 16.6L20.6 11.2', stroke: 2.2, colour: BONE },
    { path: disc(6.6, 9.1, 4.1), colour: MINT, gap: 0 },
    { path: disc(17, 7.2, 2.9), colour: CORAL, gap: 0 },
  ],
  sundrel: [
    {
      path: Array.from(
        { length: 8 },
        (_, i) =>
          `M${polar(6.2, i * 45 - 19)}Q${polar(8, i * 45)} ${polar(9.9, i * 45 + 12)}Q${polar(8.4, i * 45 + 18)} ${polar(6.2, i * 45 + 20)}A6.2 6.2 0 0 0 ${polar(6.2, i * 45 - 19)}Z`,
      ).join(''),
      colour: BONE,
    },
    { path: disc(12, 12, 5), colour: GOLD },
  ],
  brakewood: [
    { path: 'M12 9.4L21 17.4H3Z', colour: LIME },
    { path: 'M12 5.6L19 12H5Z', colour: LIME },
    { path: 'M12 1.8L16.8 6.6H7.2Z', colour: LIME },
    { path: 'M10.3 17.4H13.7V21.6H10.3Z', colour: BONE, gap: 0 },
  ],
  hexrel: [
    { path: 'M12 2.4L20.4 7.2V16.8L12 21.6L3.6 16.8V7.2Z', colour: ICE },
    { path: 'M3.6 16.8L9.2 10.8L12.8 14.6L15.2 12.4L20.4 16.8L12 21.6Z', colour: BONE },
    { path: disc(14.4, 7.9, 1.7), colour: BONE, gap: 0.8 },
  ],
  vivevizu: [
    { path: 'M11.4 2H12.6L17.4 4L12.6 6V8H11.4Z', colour: BONE },
    { path: 'M7.4 21V8.8H9.3V10.6H11V8.8H13V10.6H14.7V8.8H16.6V21Z', colour: INDIGO, gap: 0 },
    { path: 'M3 21V13H4.4V14.6H5.6V13H7V21Z', colour: INDIGO },
    { path: 'M17 21V13H18.4V14.6H19.6V13H21V21Z', colour: INDIGO },
    { path: arch(10.6, 21, 2.8, 5), colour: BONE, gap: 0.8 },
  ],
  crask: [
    { path: 'M9 3.2V20.8M15 3.2V20.8M3.2 9H20.8M3.2 15H20.8', stroke: 2.2, colour: BONE },
    { path: box(5.2, 5.2, 13.6, 13.6, 2.2), colour: SILVER },
    { path: 'M13.6 6.6L8.2 12.9H11.4L10.4 17.4L15.8 11.1H12.6Z', colour: LIME, gap: 0.8 },
  ],
  pravel: [
    { path: box(3, 9.4, 18, 11.8, 2), colour: ORCHID },
    { path: 'M5.6 14.6H18.4', stroke: 1.4, colour: INK, gap: 0 },
    { path: 'M8 14.6V4.2A1.6 1.6 0 0 1 9.6 2.6H14.4A1.6 1.6 0 0 1 16 4.2V14.6Z', colour: BONE, gap: 0.8 },
    { path: 'M10 8.6L11.6 10.2L14 7', stroke: 1.7, colour: ORCHID, gap: 0 },
  ],
  // The partners' own sites.
  'drawn-pictures': [
    { path: `${box(2.6, 3.8, 18.8, 16.4, 2)}${box(5, 6.2, 14, 11.6, 0.6)}`, colour: BONE },
    { path: 'M5.8 17L10 11.2L12.8 14.6L14.6 12.8L18.2 17Z', colour: CORAL, gap: 0 },
    { path: disc(15, 9.4, 1.7), colour: GOLD, gap: 0 },
  ],
  caps: [
    { path: 'M3.6 14.6A7.6 7.6 0 0 1 18.8 14.6Z', colour: SKY },
    { path: 'M3.6 15.8H17A5.6 5.6 0 0 1 22 19.4H17.4A3 3 0 0 0 15.6 18.8H3.6Z', colour: BONE, gap: 1 },
    { path: disc(11.2, 5.8, 1.5), colour: BONE, gap: 0.8 },
  ],
  lab: [
    {
      path: 'M8.8 2.8H15.2V5H14V9.8L19.8 18.4A2 2 0 0 1 18.1 21.4H5.9A2 2 0 0 1 4.2 18.4L10 9.8V5H8.8Z',
      colour: BONE,
    },
    { path: 'M9.4 13.8H14.6L17.4 18.2A0.8 0.8 0 0 1 16.7 19.4H7.3A0.8 0.8 0 0 1 6.6 18.2Z', colour: MINT, gap: 0 },
  ],
  catalogue: [
    { path: box(3.6, 3, 16.8, 5.2, 1), colour: INDIGO },
    { path: box(3.6, 9.4, 16.8, 5.2, 1), colour: INDIGO },
    { path: box(3.6, 15.8, 16.8, 5.2, 1), colour: INDIGO },
    { path: 'M9.6 5.6H14.4M9.6 12H14.4M9.6 18.4H14.4', stroke: 1.8, colour: BONE, gap: 0 },
  ],
}
