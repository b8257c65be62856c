// Something that floats over the canvas until it is put down: a picture, a copy, or words.
import { counted } from '#common/texts/numbers.ts'
import { type Clip, clipOf, firstLook, inkOf, type Look, type Picture, turned, withLook } from '../pictures/picture.ts'
import { drawnClip } from '../pictures/read-picture.ts'

export interface Piece {
  /** The cell of the piece's top left corner. */
  readonly x: number
  readonly y: number
  readonly clip: Clip
  readonly picture: HTMLCanvasElement
  readonly isWords: boolean
  /** Only set for pictures, which can still be turned and resized. */
  readonly source?: { readonly picture: Picture; readonly look: Look; readonly block: number }
}

type Spot = readonly [x: number, y: number]

const around = ([x, y]: Spot, { w, h }: Clip) => ({ x: Math.round(x - w / 2), y: Math.round(y - h / 2) })

export const wordsPiece = (x: number, y: number, clip: Clip): Piece => ({
  x,
  y,
  clip,
  picture: drawnClip(clip),
  isWords: true,
})

/** A picture with its middle at a point of the canvas. */
export function picturePiece(picture: Picture, isCopy: boolean, middle: Spot): Piece {
  const { look, block } = firstLook(picture, isCopy)
  const clip = clipOf(picture, look)
  return { ...around(middle, clip), clip, picture: drawnClip(clip), isWords: false, source: { picture, look, block } }
}

/**
 * Returns the same picture with another look. Its middle stays where it is, or its top left corner if `keepsCorner` is
 * set.
 */
export function relooked(piece: Piece, change: Partial<Look>, keepsCorner = false): Piece {
  if (!piece.source) return piece
  const source = { ...piece.source, look: withLook(piece.source.look, change) }
  const clip = clipOf(source.picture, source.look)
  const middle: Spot = [piece.x + piece.clip.w / 2, piece.y + piece.clip.h / 2]
  return { ...piece, ...(keepsCorner ? {} : around(middle, clip)), clip, picture: drawnClip(clip), source }
}

/** The width and height of the picture itself, after turning. */
export function ownSides({ source }: Piece): Spot {
  if (!source) return [1, 1]
  const { w, h } = turned(source.picture, { turn: source.look.turn, flipX: false, flipY: false })
  return [w, h]
}

export const pixelsText = (piece: Piece): string => counted(inkOf(piece.clip), 'pixel')
