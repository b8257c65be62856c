// The pieces that screens get: all of them, or a part of each large collection when there are tens of thousands.
import type { Piece } from '#common/types/wallet.ts'
import { SCREEN_ORDINALS_MIN, SCREEN_PAGE_MAX, SCREEN_PER_COLLECTION } from '../limits.ts'
import { collectionKey, isAppPiece } from '../pieces/traits.ts'

const UNNAMED = 'Unnamed'

export interface ScreenPieces {
  list: Piece[]
  /** Collection → how many of its pieces are left out; null when none are. */
  more: Record<string, number> | null
}

const thinned = new WeakMap<readonly Piece[], ScreenPieces>()

/**
 * Screens get all pieces if there are up to 20,000. If there are more, they get the first 2,000 of each collection.
 * Pieces for which `isAppPiece` is true are never left out.
 */
export function piecesForScreens(pieces: Piece[]): ScreenPieces {
  if (pieces.length <= SCREEN_ORDINALS_MIN) return { list: pieces, more: null }
  const known = thinned.get(pieces)
  if (known) return known

  const seen = new Map<string, number>()
  const list = pieces.filter((piece) => {
    if (isAppPiece(piece)) return true
    const key = collectionKey(piece)
    const count = (seen.get(key) ?? 0) + 1
    seen.set(key, count)
    return count <= SCREEN_PER_COLLECTION
  })
  const large = [...seen].filter(([, count]) => count > SCREEN_PER_COLLECTION)
  const more = Object.fromEntries(large.map(([key, count]) => [key || UNNAMED, count - SCREEN_PER_COLLECTION]))
  const answer = { list, more: large.length > 0 ? more : null }
  thinned.set(pieces, answer)
  return answer
}

/** Further pieces of a collection, after those that `piecesForScreens` shows. */
export function pageOfPieces(pieces: readonly Piece[], collection: string, offset = 0, limit = 0): Piece[] {
  const key = collection === UNNAMED ? '' : collection
  const start = SCREEN_PER_COLLECTION + Math.max(0, Math.floor(offset) || 0)
  const count = Math.min(SCREEN_PAGE_MAX, Math.max(1, Math.floor(limit || SCREEN_PER_COLLECTION)))
  return pieces.filter((piece) => !isAppPiece(piece) && collectionKey(piece) === key).slice(start, start + count)
}
