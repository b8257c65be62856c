// Canvases to paint pictures on, and the shader that paints a piece of ground pixel by pixel.
import { HALF_H, HALF_W } from '../projection.ts'

export function makeCanvas(w: number, h: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.ceil(w))
  canvas.height = Math.max(1, Math.ceil(h))
  return canvas
}

/** Set `often` if the canvas's pixels will be read back. The browser then keeps them where they can be read quickly. */
export function penOf(canvas: HTMLCanvasElement, often = false): CanvasRenderingContext2D {
  const pen = canvas.getContext('2d', { willReadFrequently: often })
  if (!pen) throw new Error('This device gives no canvas to draw on.')
  return pen
}

/**
 * The colour to paint on a pixel. Null or undefined leaves the pixel as it is. `alpha` says how much the colour covers
 * it, 0 to 255.
 */
type Shade = readonly [r: number, g: number, b: number, alpha?: number] | null | undefined

/**
 * Paints a piece of ground of `fw` by `fh` tiles, pixel by pixel, and leaves `lift` rows free above it. `colourAt` gets
 * the place in tiles (u, v) and the pixel.
 */
export function shadeFootprint(
  fw: number,
  fh: number,
  lift: number,
  colourAt: (u: number, v: number, px: number, py: number) => Shade,
  canvas = makeCanvas((fw + fh) * HALF_W, (fw + fh) * HALF_H + lift),
): HTMLCanvasElement {
  const wide = (fw + fh) * HALF_W
  const high = (fw + fh) * HALF_H + lift
  const pen = penOf(canvas, true)
  const image = pen.getImageData(0, 0, wide, high)
  const { data } = image
  for (let py = 0; py < high; py++)
    for (let px = 0; px < wide; px++) {
      const across = (px + 0.5 - fh * HALF_W) / HALF_W
      const down = (py + 0.5 - lift) / HALF_H
      const u = (across + down) / 2
      const v = (down - across) / 2
      if (u < 0 || v < 0 || u >= fw || v >= fh) continue
      const colour = colourAt(u, v, px, py)
      if (colour) blend(data, (py * wide + px) * 4, colour)
    }
  pen.putImageData(image, 0, 0)
  return canvas
}

function blend(data: Uint8ClampedArray, at: number, [r, g, b, alpha = 255]: NonNullable<Shade>): void {
  const over = Math.min(255, alpha) / 255
  const under = ((data[at + 3] ?? 0) / 255) * (1 - over)
  const whole = over + under
  if (whole === 0) return
  const mix = (colour: number, old = 0) => (colour * over + old * under) / whole
  data[at] = mix(r, data[at])
  data[at + 1] = mix(g, data[at + 1])
  data[at + 2] = mix(b, data[at + 2])
  data[at + 3] = whole * 255
}
