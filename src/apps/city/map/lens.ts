// A finger hides the tile that it points at. The lens shows that part of the map near the finger, with a cross on the
// exact point.

/**
 * Copies the map around a point, given in page pixels, onto `glass`. The size of `glass` decides how much of the map it
 * shows.
 */
export function drawLens(glass: HTMLCanvasElement, map: HTMLCanvasElement, sx: number, sy: number, dpr: number): void {
  const side = Math.round(glass.clientWidth * dpr)
  if (glass.width !== side || glass.height !== side) Object.assign(glass, { width: side, height: side })
  const pen = glass.getContext('2d')
  if (!pen || !side) return
  pen.clearRect(0, 0, side, side)
  pen.drawImage(map, Math.round(sx * dpr - side / 2), Math.round(sy * dpr - side / 2), side, side, 0, 0, side, side)
  pen.setTransform(dpr, 0, 0, dpr, side / 2, side / 2)
  const cross = new Path2D('M-9 0H-3M3 0H9M0 -9V-3M0 3V9')
  for (const [colour, wide] of [
    ['#0a1a10', 5],
    ['#ffffff', 2],
  ] as const) {
    pen.strokeStyle = colour
    pen.lineWidth = wide
    pen.stroke(cross)
  }
  pen.resetTransform()
}
