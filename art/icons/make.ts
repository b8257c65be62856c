// The pictures of the apps that have a brand: node scripts/run.mjs art/icons/make.ts [name …]
import { writeFileSync } from 'node:fs'
import { type Depth, type Piece, relief } from '../relief.ts'
import { pngOf } from '../solid/png.ts'
import { quantised } from '../solid/quantise.ts'
import type { Flat } from '../solid/shapes.ts'
import { BRANDS, type Shape } from './brands.ts'
import { outlineOf, strokesOf } from './path.ts'

const SIDE = 192
/** Shapes are drawn on a square of 24 units. */
const SCALE = SIDE / 24
/**
 * These do not pass through SCALE, so they stay the same when SIDE changes, while gaps and bevels
 * grow with it.
 */
const DEPTH: Depth = { swell: 10.4, lift: 8.8, soft: 0.75, shadow: 2.8, right: 2.4, down: 4.8 }

const larger = (outline: readonly Flat[]) => outline.map(([x, y]): Flat => [x * SCALE, y * SCALE])

/**
 * Goes from units to pixels: the default gap of 1.2 becomes 9.6 and the bevel of 0.55 becomes 4.4.
 * The defaults replace just a missing value, so a gap of 0 stays 0.
 */
function pieceOf({ path, stroke, colour, right, gap = 1.2, bevel = 0.55 }: Shape): Piece {
  // A stroke gives several outlines, of which the first leads and the others follow in `more`; a
  // filled path gives one.
  const [outline = [], ...more] = stroke ? strokesOf(path, stroke) : [outlineOf(path)]
  return { outline: larger(outline), more: more.map(larger), colour, right, gap: gap * SCALE, bevel: bevel * SCALE }
}

/**
 * Without names all pictures are made. A name that is not in BRANDS matches nothing and raises no
 * error.
 */
const wanted = process.argv.slice(2)
for (const [name, shapes] of Object.entries(BRANDS)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue
  const { picture, colours } = quantised(relief(shapes.map(pieceOf), SIDE, SIDE, DEPTH), SIDE, SIDE)
  // The path counts from the working directory, and the folder must exist.
  writeFileSync(`public/brand/${name}-icon.png`, pngOf(picture, colours))
}
// The files are written synchronously, so nothing is cut off here.
process.exit(0)
