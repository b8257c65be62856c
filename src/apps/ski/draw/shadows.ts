// The shadows on the snow. The morning sun stands low at the upper left, so shadows fall to the right and down.
import { pixelSprite } from '#games/pixels/pen/pixel-sprites.ts'
import type { Pen } from './pen.ts'

/** How far a shadow falls to the right and down, for each pixel of height. */
const FALLS = { right: 0.9, down: 0.4 }
const COLOR = 'rgba(70, 84, 150, .26)'

const shadows = new Map<string, HTMLCanvasElement | null>()

function throwShadow(name: string): HTMLCanvasElement | null {
  const sprite = pixelSprite(name)
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d')
  if (!sprite || !pen) return null
  canvas.width = sprite.w + Math.ceil(FALLS.right * sprite.h)
  canvas.height = Math.ceil(FALLS.down * sprite.h) + 1
  pen.imageSmoothingEnabled = false
  pen.setTransform(1, 0, -FALLS.right, -FALLS.down, FALLS.right * sprite.h, FALLS.down * sprite.h)
  pen.drawImage(sprite.c, 0, 0)
  pen.setTransform(1, 0, 0, 1, 0, 0)
  pen.globalCompositeOperation = 'source-in'
  pen.fillStyle = COLOR
  pen.fillRect(0, 0, canvas.width, canvas.height)
  return canvas
}

/** Draws the shadow of a sprite whose foot stands on this point. */
export function shadow(pen: Pen, name: string, x: number, y: number): void {
  let thrown = shadows.get(name)
  if (thrown === undefined) {
    thrown = throwShadow(name)
    shadows.set(name, thrown)
  }
  if (thrown) pen.drawImage(thrown, x - (pixelSprite(name)?.ax ?? 0), y)
}
