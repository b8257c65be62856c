// A picture of the city: a part of a sheet, or a canvas of its own.
import { HALF_H, HALF_W, isoX, isoY, type Spot } from '../projection.ts'

/** A pixel of a picture: column, row. */
export type PicturePoint = readonly [x: number, y: number]

export interface IsoSprite {
  readonly name: string
  readonly src: CanvasImageSource
  readonly sx: number
  readonly sy: number
  readonly w: number
  readonly h: number
  /** The tiles that the picture stands on; 0 by 0 for a picture that stands on a point. */
  readonly fw: number
  readonly fh: number
  /** Whether the picture comes from a sheet. Otherwise, it was painted by code. */
  readonly real: boolean
  /** Where smoke rises, if the picture's painter has set that. */
  readonly stacks?: readonly PicturePoint[]
}

/**
 * The map pixel of a picture's top left corner when the picture stands at (x, y). A picture that has no tiles of its
 * own stands in the middle of `w` by `h` tiles.
 */
export function spriteAnchor(sprite: IsoSprite, x: number, y: number, w = 1, h = 1): Spot {
  const { fw, fh } = sprite
  if (fw || fh) return { x: (x - y - fh) * HALF_W, y: (x + y + fw + fh) * HALF_H - sprite.h }
  const cx = x + w / 2
  const cy = y + h / 2
  return { x: Math.round(isoX(cx, cy) - sprite.w / 2), y: Math.round(isoY(cx, cy) - sprite.h / 2) }
}

export function drawSprite(
  pen: CanvasRenderingContext2D,
  { src, sx, sy, w, h }: IsoSprite,
  left: number,
  top: number,
  wide = w,
  high = h,
): void {
  pen.drawImage(src, sx, sy, w, h, left, top, wide, high)
}
