// Draws a rectangle of tiles as a diamond, filled and outlined.
import type { Footprint } from '../sim/grid.ts'
import type { Frame } from './frame.ts'
import { isoX, isoY } from './projection.ts'

export function drawFootprint(frame: Frame, { x, y, w, h }: Footprint, fill: string, edge: string): void {
  const { pen, ox, oy, zoom, dpr } = frame
  pen.beginPath()
  // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
  for (const [u, v] of [
    [x, y],
    [x + w, y],
    [x + w, y + h],
    [x, y + h],
  ] as const)
    pen.lineTo(ox + isoX(u, v) * zoom, oy + isoY(u, v) * zoom)
  pen.closePath()
  pen.fillStyle = fill
  pen.fill()
  pen.strokeStyle = edge
  // At zoom 0.25 and `dpr` 2 the outline is 2 canvas pixels wide; from zoom 0.75 on it stays at `2
  // * dpr`.
  pen.lineWidth = Math.max(1, 2 * dpr * Math.min(1, zoom + 0.25))
  pen.stroke()
}
