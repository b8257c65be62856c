// The visible part of the slope, and functions that draw an ellipse or a centred text.
import { drawPixelText, pixelTextWidth } from '#games/pixels/pen/pixel-font.ts'
import { box } from '#games/pixels/pen/strokes.ts'

export type Pen = CanvasRenderingContext2D

/** The part of the slope that is visible, in pixels. */
export interface View {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

export function ellipse(pen: Pen, color: string, x: number, y: number, rx: number, ry: number): void {
  const rows = Math.floor(ry)
  for (let row = -rows; row <= rows; row++) {
    const half = Math.round(rx * Math.sqrt(Math.max(0, 1 - row ** 2 / ry ** 2)))
    box(pen, color, x - half, y + row, 2 * half)
  }
}

/** Writes a text centred on `x`. */
export function centred(pen: Pen, text: string, x: number, y: number, color: string): void {
  drawPixelText(pen, text, Math.round(x - pixelTextWidth(text) / 2), y, color)
}
