// Pictures painted here and now: for what the sheets lack, and for everything until they have arrived.
import { makeCanvas, penOf, shadeFootprint } from '../map/sprites/canvas.ts'
import { type Rgb, rgbCss, shadeRgb } from '../map/sprites/colours.ts'
import type { IsoSprite } from '../map/sprites/sprite.ts'
import { zoneTint } from './zone-tints.ts'

interface Painted {
  canvas: HTMLCanvasElement
  fw: number
  fh: number
}

/** By the first word of a picture's name; the others are handed on. */
const PAINTERS: Readonly<Record<string, (words: readonly string[], name: string) => Painted>> = {
  zone: ([code]) => ({ canvas: zoneGround(Number(code ?? 1) || 1), fw: 1, fh: 1 }),
}

const painted = new Map<string, IsoSprite>()

export function paintedSprite(name: string, fw: number, fh: number): IsoSprite {
  const key = `${name}|${fw}x${fh}`
  let sprite = painted.get(key)
  if (!sprite) {
    const [family = '', ...words] = name.split('-')
    const { canvas, ...foot } = PAINTERS[family]?.(words, name) ?? { canvas: plainBlock(fw, fh), fw, fh }
    sprite = { name, src: canvas, sx: 0, sy: 0, w: canvas.width, h: canvas.height, ...foot, real: false }
    painted.set(key, sprite)
  }
  return sprite
}

/** A light wash with an outline, and a gap between both. */
function zoneGround(code: number): HTMLCanvasElement {
  const [r, g, b] = zoneTint(code)
  return shadeFootprint(1, 1, 0, (u, v) => {
    const edge = Math.min(u, v, 1 - u, 1 - v)
    if (edge < 0.045) return [r, g, b, 205]
    return edge < 0.075 ? null : [r, g, b, 84]
  })
}

const BLOCK: Rgb = [150, 140, 150]
const BLOCK_HIGH = 20

function plainBlock(fw: number, fh: number): HTMLCanvasElement {
  const canvas = makeCanvas((fw + fh) * 32, (fw + fh) * 16 + 24)
  const pen = penOf(canvas)
  const side = (k: number, points: readonly (readonly [u: number, v: number, z: number])[]) => {
    pen.fillStyle = rgbCss(shadeRgb(BLOCK, k))
    pen.beginPath()
    for (const [u, v, z] of points) pen.lineTo((fh + u - v) * 32, 24 + (u + v) * 16 - z)
    pen.fill()
  }
  const [from, right, front, top] = [0.1, fw - 0.1, fh - 0.1, BLOCK_HIGH]
  side(1, [
    [from, front, 0],
    [right, front, 0],
    [right, front, top],
    [from, front, top],
  ])
  side(0.74, [
    [right, from, 0],
    [right, front, 0],
    [right, front, top],
    [right, from, top],
  ])
  side(1.12, [
    [from, from, top],
    [right, from, top],
    [right, front, top],
    [from, front, top],
  ])
  return canvas
}
