// Draws the ground in chunks of 16 by 16 tiles, each as one picture that is kept.
import { CITY_W, DIRTY_CHUNK } from '../../sim/rules/map.ts'
import { HALF_H, HALF_W, isoTileX, isoTileY, isoX, isoY, onMap } from '../projection.ts'
import { makeCanvas, penOf } from '../sprites/canvas.ts'
import { drawSprite, spriteAnchor } from '../sprites/sprite.ts'
import { flatAt, type Land, objectsAt, type PlacedSprite } from './tile-pictures.ts'

export type Level = 0.25 | 0.5 | 1

/** The size of a chunk's picture in map pixels: the chunk's diamond, with room for what stands at its edge. */
export const CHUNK_WIDE = 2 * DIRTY_CHUNK * HALF_W + 64
export const CHUNK_HIGH = 2 * DIRTY_CHUNK * HALF_H + 176
const SIDE = 32
const ABOVE = 160

export interface ChunkPlace {
  /** The chunk's first tile (`x0`, `y0`), and its picture's top left corner in map pixels (`left`, `top`). */
  readonly x0: number
  readonly y0: number
  readonly left: number
  readonly top: number
}

export const chunkPlace = (k: number): ChunkPlace => {
  const across = CITY_W / DIRTY_CHUNK
  const x0 = (k % across) * DIRTY_CHUNK
  const y0 = Math.floor(k / across) * DIRTY_CHUNK
  return { x0, y0, left: isoX(x0, y0 + DIRTY_CHUNK) - SIDE, top: isoY(x0, y0) - ABOVE }
}

/** Draws chunks. Its canvases are made once and shared by all chunks of a map. */
export class Baker {
  private readonly flat = makeCanvas(CHUNK_WIDE, CHUNK_HIGH)
  private readonly objects = makeCanvas(CHUNK_WIDE, CHUNK_HIGH)
  private readonly masks = new Map<Level, HTMLCanvasElement>()

  /** `live` marks the tiles whose objects are drawn among the buildings, not with the ground. */
  bake(land: Land, live: Uint8Array, place: ChunkPlace, level: Level, canvas: HTMLCanvasElement): void {
    this.drawFlat(land, place)
    this.drawObjects(land, live, place)
    const pen = penOf(canvas)
    const { width, height } = canvas
    pen.globalCompositeOperation = 'source-over'
    pen.clearRect(0, 0, width, height)
    pen.imageSmoothingEnabled = level < 1
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(this.flat, 0, 0, width, height)
    // The other way, 'destination-in', takes Chrome four times as long.
    pen.globalCompositeOperation = 'destination-out'
    pen.drawImage(this.maskOf(level), 0, 0)
    pen.globalCompositeOperation = 'source-over'
    pen.drawImage(this.objects, 0, 0, width, height)
  }

  private drawFlat(land: Land, { x0, y0, left, top }: ChunkPlace): void {
    const pen = cleared(this.flat)
    // Draw one more tile on each side, so that a smaller copy has no seam.
    for (let y = y0 - 1; y <= y0 + DIRTY_CHUNK; y++)
      for (let x = x0 - 1; x <= x0 + DIRTY_CHUNK; x++) {
        if (!onMap(x, y)) continue
        for (const sprite of flatAt(land, x, y)) {
          const at = spriteAnchor(sprite, x, y)
          drawSprite(pen, sprite, at.x - left, at.y - top)
        }
      }
  }

  private drawObjects(land: Land, live: Uint8Array, { x0, y0, left, top }: ChunkPlace): void {
    const pen = cleared(this.objects)
    const found: { depth: number; object: PlacedSprite }[] = []
    for (let y = y0; y < y0 + DIRTY_CHUNK; y++)
      for (let x = x0; x < x0 + DIRTY_CHUNK; x++) {
        if (live[y * CITY_W + x]) continue
        for (const [place, object] of objectsAt(land, x, y).entries())
          found.push({ depth: x + y + 0.001 * place, object })
      }
    found.sort((a, b) => a.depth - b.depth || a.object.left - b.object.left)
    for (const { object } of found) drawSprite(pen, object.sp, object.left - left, object.top - top)
  }

  /**
   * A mask that covers everything but the pixels of a chunk's own tiles, so that neighbours meet without a gap or an
   * overlap.
   */
  private maskOf(level: Level): HTMLCanvasElement {
    let mask = this.masks.get(level)
    if (!mask) {
      mask = makeCanvas(Math.round(CHUNK_WIDE * level), Math.round(CHUNK_HIGH * level))
      const pen = penOf(mask)
      const image = pen.createImageData(mask.width, mask.height)
      const isOwn = (tile: number) => tile >= 0 && tile < DIRTY_CHUNK
      for (let row = 0; row < mask.height; row++)
        for (let column = 0; column < mask.width; column++) {
          const px = (column + 0.5) / level - SIDE - DIRTY_CHUNK * HALF_W
          const py = (row + 0.5) / level - ABOVE
          if (!isOwn(isoTileX(px, py)) || !isOwn(isoTileY(px, py)))
            image.data[(row * mask.width + column) * 4 + 3] = 255
        }
      pen.putImageData(image, 0, 0)
      this.masks.set(level, mask)
    }
    return mask
  }
}

function cleared(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const pen = penOf(canvas)
  pen.clearRect(0, 0, canvas.width, canvas.height)
  pen.imageSmoothingEnabled = false
  return pen
}
