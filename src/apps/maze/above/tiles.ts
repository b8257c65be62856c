// Fills the ground in the view from above with small pictures. They are mirrored at random, so that people don't notice
// how they repeat.
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import type { TopCamera } from '../top/state.ts'

const REPEAT = 8
const blocks = new Map<string, HTMLCanvasElement>()

/**
 * Returns a block of many copies of a picture, each mirrored at random. The same name always gives the same block.
 * Returns null while the picture loads.
 */
function tileBlock(name: string): HTMLCanvasElement | null {
  const known = blocks.get(name)
  const tile = known ? null : TOP_SPRITES.picture(name)
  if (!tile) return known ?? null
  const { width, height } = tile
  const block = document.createElement('canvas')
  block.width = width * REPEAT
  block.height = height * REPEAT
  const pen = block.getContext('2d')
  let seed = [...name].reduce((sum, sign) => (Math.imul(sum, 31) + sign.charCodeAt(0)) >>> 0, 0)
  for (let at = 0; pen && at < REPEAT * REPEAT; at++) {
    seed = (seed * 1103515245 + 12345) % 2 ** 32
    const flipX = (seed & (1 << 16)) !== 0
    const flipY = (seed & (1 << 17)) !== 0
    const x = (at % REPEAT) + Number(flipX)
    const y = Math.floor(at / REPEAT) + Number(flipY)
    pen.setTransform(flipX ? -1 : 1, 0, 0, flipY ? -1 : 1, x * width, y * height)
    pen.drawImage(tile, 0, 0)
  }
  blocks.set(name, block)
  return block
}

/**
 * Sets the canvas's fill to a kind of ground, aligned with the cells of the maze. `shift` moves the pattern to the
 * right, in CSS pixels. Returns false while the picture loads.
 */
export function fillWith(pen: CanvasRenderingContext2D, name: string, { ox, oy, tile }: TopCamera, shift = 0): boolean {
  const block = tileBlock(name)
  const pattern = block && pen.createPattern(block, 'repeat')
  if (!pattern) return false
  const size = (tile * REPEAT) / (2 * block.width)
  pattern.setTransform(new DOMMatrix([size, 0, 0, size, ox - tile / 2 + shift, oy - tile / 2]))
  pen.fillStyle = pattern
  return true
}
