// Building sites, and the rubble of fallen buildings.
import { penOf, shadeFootprint } from '../../map/sprites/canvas.ts'
import { cellHash, hexRgb } from '../../map/sprites/colours.ts'
import { grain, yard } from '../flat/ground.ts'
import { type CanvasIsoPen, penOnLot } from '../pen/canvas-pen.ts'
import { bar, mound, shape, stroke } from '../pen/shapes.ts'

const INSET = 0.12
const DIRT = hexRgb('#8a6f4c')
const DIRT_SPOT = hexRgb('#7a6142')
const SLAB = hexRgb('#a9a69e')
const CORE = hexRgb('#c9b9a0')

/** Stage 0 is staked out, 1 has a wooden scaffold, and 2 has the building inside a steel one. */
export function buildingSite(w: number, h: number, stage: number, seed: number): HTMLCanvasElement {
  // The longer side sets every height. A site of 1 by 1 gets a full height of 19, and one of 2 by
  // 1 gets 28, the same as 2 by 2.
  const size = Math.max(w, h)
  const full = 10 + 9 * size
  // Headroom on the canvas above the lot. From size 2 on a crane rises 26 above the scaffold, so
  // at size 2 it reaches 54 of the 58 allowed. The ground and the pen both take this same value,
  // so change it for both together.
  const lift = full + (size >= 2 ? 30 : 8)
  const canvas = yard(w, h, lift, DIRT, seed, 14, DIRT_SPOT)
  const lot = penOnLot(penOf(canvas), h, lift)
  if (stage === 0) {
    stakes(lot, w, h, size)
    return canvas
  }
  const high = stage === 1 ? 0.6 * full : full
  lot.box([INSET, w - INSET], [INSET, h - INSET], [0, 2], SLAB)
  // The core is set in 0.04 further than the slab, so a rim of slab shows. It stops at 0.7 of the
  // scaffold's height and is drawn first, so that the poles pass in front of it.
  if (stage === 2) lot.box([INSET + 0.04, w - INSET - 0.04], [INSET + 0.04, h - INSET - 0.04], [2, 0.7 * high], CORE)
  scaffold(lot, w, h, high, stage === 1 ? '#8a5a30' : '#5a6a7a')
  if (size >= 2) crane(lot, 0.3 * w, 0.3 * h, high + 26)
  return canvas
}

function stakes(lot: CanvasIsoPen, w: number, h: number, size: number): void {
  for (const u of [INSET, w - INSET])
    for (const v of [INSET, h - INSET]) bar(lot.paper, lot.X(u, v) - 0.75, lot.Y(u, v) - 5, 1.5, 5, '#d9c9a0')
  const x = lot.X(0.6 * w, 0.55 * h)
  const y = lot.Y(0.6 * w, 0.55 * h) - 2
  mound(lot.paper, x, y, 6 + 2 * size, 4 + size, 0, '#6e5638')
}

/** A scaffold along the two front edges of a lot. */
function scaffold(lot: CanvasIsoPen, w: number, h: number, high: number, colour: string): void {
  const right = w - INSET
  const front = h - INSET
  const pole = (u: number, v: number) =>
    lot.line(
      [
        [u, v, 2],
        [u, v, high],
      ],
      colour,
    )
  // About two gaps for each cell: a width of 2 gives 4 gaps and 5 poles. The loops run to `<=` to
  // close the far end, so both of them draw the pole at the shared front corner.
  const across = Math.round(2 * w)
  const along = Math.round(2 * h)
  for (let k = 0; k <= across; k++) pole(INSET + ((right - INSET) * k) / across, front)
  for (let k = 0; k <= along; k++) pole(right, INSET + ((front - INSET) * k) / along)
  // Rails come every 6 up to the top. On a lot of size 1, stage 1 is 11.4 high and has one rail,
  // while stage 2 is 19 high and has three, at 6, 12 and 18.
  for (let z = 6; z <= high; z += 6)
    lot.line(
      [
        [INSET, front, z],
        [right, front, z],
        [right, INSET, z],
      ],
      colour,
    )
}

/**
 * Only the foot is placed in lot units. The beams are in canvas pixels, where y grows downwards,
 * so the arm is 24 long on every lot.
 */
function crane(lot: CanvasIsoPen, u: number, v: number, high: number): void {
  const { paper } = lot
  const x = lot.X(u, v)
  const foot = lot.Y(u, v)
  const top = foot - high
  const beam = (colour: string, width: number, from: readonly [number, number], to: readonly [number, number]) =>
    stroke(paper, colour, width, () => {
      paper.moveTo(...from)
      paper.lineTo(...to)
    })
  beam('#e0b030', 2, [x, foot], [x, top])
  beam('#e0b030', 2, [x, top], [x + 24, top + 2])
  beam('#e0b030', 2, [x, top], [x - 8, top + 1])
  // The arm drops 2 over its 24 pixels, so 18 pixels out it is 1.5 lower. The cable starts there
  // and hangs 12 down; move it along and its start must follow the slope.
  beam('#333', 1, [x + 18, top + 1.5], [x + 18, top + 13.5])
}

const STONE = hexRgb('#8d8478')
const STONE_DARK = hexRgb('#6e665b')
const STONE_LIGHT = hexRgb('#a8a092')
const DEBRIS = ['#7a7166', '#9a8f80', '#5e574e', '#8a5a44'] as const
const RUBBLE_LIFT = 10

export function rubble(w: number, h: number, seed: number): HTMLCanvasElement {
  const canvas = shadeFootprint(w, h, RUBBLE_LIFT, (_u, _v, px, py) => {
    const at = grain(px, py, seed)
    return at < 25 ? STONE_DARK : at > 86 ? STONE_LIGHT : STONE
  })
  const lot = penOnLot(penOf(canvas), h, RUBBLE_LIFT)
  for (let k = 0; k < 3 * w * h; k++) {
    // One hash serves the whole heap: different shifts of it give the place, size and colour. The
    // remainder is at most 69, so `u` ends at 0.84 on a lot one cell wide.
    const q = cellHash(k, seed, 9)
    const u = 0.15 + ((q % 70) / 100) * w
    const v = 0.15 + (((q >>> 8) % 70) / 100) * h
    const x = lot.X(u, v)
    const y = lot.Y(u, v)
    const t = 2 + ((q >>> 16) % 4)
    const heap = [
      [x - 1.5 * t, y],
      [x - 0.4 * t, y - 1.2 * t],
      [x + t, y - 0.5 * t],
      [x + 1.5 * t, y],
    ] as const
    shape(lot.paper, DEBRIS[(q >>> 20) % 4] ?? DEBRIS[0], heap)
  }
  return canvas
}
