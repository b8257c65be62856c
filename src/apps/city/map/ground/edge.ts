// The map's outline, and the earth that shows under its two front sides.
import { CITY_H, CITY_W } from '../../sim/rules/map.ts'
import { isoX, isoY } from '../projection.ts'

export const MAP_BACKGROUND = '#0b1118'

/**
 * In map pixels, as it is added before the zoom is applied.
 */
const DEEP = 44
const LAYERS = [
  [0.42, '#5d452c'],
  [0.78, '#55402a'],
] as const

interface Place {
  pen: CanvasRenderingContext2D
  ox: number
  oy: number
  zoom: number
}

/**
 * Goes around the diamond from the top; `drawEdge` picks its corners by their place in this list.
 */
const CORNERS = [
  [0, 0],
  [CITY_W, 0],
  [CITY_W, CITY_H],
  [0, CITY_H],
] as const

/** Adds the map's diamond to the pen's path. */
export function traceMap({ pen, ox, oy, zoom }: Place): void {
  // Begins no new path, because `GroundLayer` has already put a rectangle on it and fills what
  // lies between the two. The `moveTo` keeps the diamond apart from that rectangle.
  for (const [at, [x, y]] of CORNERS.entries())
    pen[at ? 'lineTo' : 'moveTo'](ox + isoX(x, y) * zoom, oy + isoY(x, y) * zoom)
  pen.closePath()
}

export function drawEdge({ pen, ox, oy, zoom }: Place): void {
  const line = (from: readonly [number, number], to: readonly [number, number], deep: number) => {
    pen.lineTo(ox + isoX(...from) * zoom, oy + (isoY(...from) + deep) * zoom)
    pen.lineTo(ox + isoX(...to) * zoom, oy + (isoY(...to) + deep) * zoom)
  }
  const [, right, bottom, left] = CORNERS
  for (const [from, to, colour] of [
    [left, bottom, '#6a4f33'],
    [bottom, right, '#4d3925'],
  ] as const) {
    pen.fillStyle = colour
    pen.beginPath()
    line(from, to, 0)
    // Runs back the other way, so that the four points go around the face instead of crossing.
    line(to, from, DEEP)
    pen.fill()
  }
  pen.lineWidth = Math.max(1, 2 * zoom)
  for (const [deep, colour] of LAYERS) {
    pen.strokeStyle = colour
    pen.beginPath()
    line(left, bottom, deep * DEEP)
    line(bottom, right, deep * DEEP)
    pen.stroke()
  }
}
