// Draws boxes and sprites into pixel pictures.
import type { PixelPen } from './pixel-sprite.ts'
import { pixelSprite } from './pixel-sprites.ts'

export function box(pen: PixelPen, color: string, x: number, y: number, wide = 1, high = 1): void {
  pen.fillStyle = color
  pen.fillRect(x, y, wide, high)
}

/** Draws the sprite with its anchor on the given point. An unknown name draws nothing. */
export function sprite(pen: Pick<CanvasRenderingContext2D, 'drawImage'>, name: string, x: number, y: number): void {
  const drawn = pixelSprite(name)
  if (drawn) pen.drawImage(drawn.c, Math.round(x) - drawn.ax, Math.round(y) - drawn.ay)
}
