// Draws the ground: a band of tinted snow for each district, with specks that stay in place when the view moves.

import { drawPixelLine } from '#games/pixels/pen/pixel-sprite.ts'
import { box } from '#games/pixels/pen/strokes.ts'
import { DISTRICT, slopeRandom } from '#games/ski/course.ts'
import { GROUNDS, groundGroup, type LandBelow } from '#games/ski/ground.ts'
import { LAND_WIDE, landPicture } from './land-pictures.ts'
import type { Pen, View } from './pen.ts'

const ABOVE_GENESIS = '#f4f6f8'
const TILE = 320
const SPECKS = 14
const CRACKS = { color: '#b4cde0', count: 3, parts: 6 }
const SEAM_ROWS = 6

/** The remainder of a division, never below 0. */
const rest = (value: number, by: number): number => ((value % by) + by) % by

export function drawSnow(pen: Pen, view: View, district: number, landAt: (district: number) => LandBelow): void {
  const from = Math.round(DISTRICT * district - view.top)
  const end = Math.round(DISTRICT * (district + 1) - view.top)
  if (end <= 0 || from >= view.height) return
  if (district < 0) {
    box(pen, ABOVE_GENESIS, 0, from, view.width, end - from)
    return
  }
  const group = groundGroup(landAt(district))
  const { speck } = GROUNDS[group]
  drawLand(pen, view, district, from, landPicture(group))
  for (let tile = Math.floor(view.left / TILE); tile <= Math.floor((view.left + view.width) / TILE); tile++) {
    const draw = slopeRandom(Math.imul(district + 3, 7919) ^ Math.imul(tile + 1000, 104729))
    const place = () => [TILE * tile + draw() * TILE - view.left, DISTRICT * district + draw() * DISTRICT - view.top]
    for (let i = 0; i < SPECKS; i++) {
      const [x = 0, y = 0] = place().map(Math.round)
      const wide = draw() < 0.3 ? 2 : 1
      if (y >= from && y < end) box(pen, speck, x, y, wide)
    }
    if (group !== 'sea') continue
    for (let crack = 0; crack < CRACKS.count; crack++) {
      let [x = 0, y = 0] = place()
      for (let part = 0; part < CRACKS.parts; part++) {
        const next = { x: x + (draw() - 0.3) * 26, y: y + (draw() - 0.5) * 14 }
        if (Math.min(y, next.y) > from && Math.max(y, next.y) < end)
          drawPixelLine(pen, x, y, next.x, next.y, CRACKS.color)
        x = next.x
        y = next.y
      }
    }
  }
  if (district > 0) drawSeam(pen, view, from, GROUNDS[groundGroup(landAt(district - 1))].snow)
}

/** Draws the hills of a district, shifted by its number, so that two districts in a row don't look alike. */
function drawLand(pen: Pen, { left, width }: View, district: number, from: number, picture: HTMLCanvasElement): void {
  const first = -rest(Math.round(left) + 97 * district, LAND_WIDE)
  for (let x = first; x < width; x += LAND_WIDE) pen.drawImage(picture, x, from)
}

/** Draws the border between two districts, where the snow of the upper one thins out. */
function drawSeam(pen: Pen, { left, width }: View, from: number, above: string): void {
  for (let row = 0; row < SEAM_ROWS; row++) {
    const apart = 2 + row
    for (let x = rest((row % 2) - Math.round(left), apart); x < width; x += apart) box(pen, above, x, from + row)
  }
}
