// A sheet that holds many pictures. Each file of the sheet loads when one of its pictures is first asked for, and each
// picture is cut out only once.
import { now } from '#common/clock.ts'
import { loadPicture } from '#common/picture.ts'

/** A rectangle of a sheet, in pixels from the sheet's upper left corner. */
export interface SpriteRect {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
}
export type SpriteRects = Readonly<Record<string, SpriteRect>>

/**
 * Reads a table of rectangles that the scripts in `art` have written. In the result, an unknown name is always
 * undefined.
 */
export const rectsOf = (table: Readonly<Record<string, readonly number[]>>): SpriteRects =>
  Object.assign(
    Object.create(null),
    Object.fromEntries(Object.entries(table).map(([name, [x = 0, y = 0, w = 0, h = 0]]) => [name, { x, y, w, h }])),
  )

/** One of the files that a sheet is split into, and the row of the sheet at which it begins. */
interface Piece {
  readonly url: string
  readonly from: number
}

const RETRY_MS = 10_000

export class Sheet {
  private readonly cuts = new Map<string, HTMLCanvasElement>()
  private readonly loads = new Map<Piece, { picture: HTMLImageElement | null; done: Promise<unknown>; since: number }>()

  /** `pieces` have to be sorted by `from`, and each picture has to lie within one piece. */
  constructor(
    readonly rects: SpriteRects,
    private readonly pieces: readonly Piece[],
  ) {}

  /** Returns a picture by its name; null until its file has loaded, or if the sheet has no such picture. */
  picture(name: string): HTMLCanvasElement | null {
    const cut = this.cuts.get(name)
    if (cut) return cut
    const rect = this.rects[name]
    const piece = rect && this.pieces.findLast(({ from }) => from <= rect.y)
    if (!piece) return null
    const sheet = this.load(piece).picture
    if (!sheet) return null
    const picture = cutOut(sheet, rect, piece.from)
    this.cuts.set(name, picture)
    return picture
  }

  /**
   * Waits for the sheet, then returns the picture. Null if there is no such picture, or if the sheet can't be loaded.
   */
  async ready(name: string): Promise<HTMLCanvasElement | null> {
    const rect = this.rects[name]
    const piece = rect && this.pieces.findLast(({ from }) => from <= rect.y)
    if (piece) await this.load(piece).done
    return this.picture(name)
  }

  /** Loads a file of the sheet at the first call. If that fails, a call after ten seconds tries again. */
  private load(piece: Piece) {
    const before = this.loads.get(piece)
    if (before && (before.picture || now() - before.since < RETRY_MS)) return before
    const load = {
      picture: null as HTMLImageElement | null,
      since: Number.POSITIVE_INFINITY,
      done: loadPicture(piece.url)
        .catch(() => null)
        .then((picture) => {
          load.picture = picture
          load.since = now()
        }),
    }
    this.loads.set(piece, load)
    return load
  }
}

/** Cuts a picture out of a sheet. If the sheet is split, `from` is the row at which this file begins. */
export function cutOut(sheet: CanvasImageSource, { x, y, w, h }: SpriteRect, from = 0): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = w
  canvas.height = h
  canvas.getContext('2d')?.drawImage(sheet, -x, from - y)
  return canvas
}
