// Recognises pieces that must not be burned as junk: those that give their holder a number, a name or land, and those
// that may have been bought.
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { isHandlePiece } from './names.ts'
import { shelfOfPiece } from './shelves.ts'

export type Worth = 'number' | 'name' | 'deed' | 'bought'

/** The label `app` of pieces from the network's own services. Many were paid for, such as minted pieces. */
const HOUSE_APP = 'morvik'

/** Returns why a piece may be valuable; null if nothing shows it. Pass its labels from `pieceMap(piece)` as `map`. */
export function worthOf(
  piece: Pick<Piece, 'name' | 'collectionId' | 'contentType'>,
  map: InscriptionMap | null,
): Worth | null {
  if (isHandlePiece(piece, map)) return 'number'
  const shelf = shelfOfPiece(piece, map)
  if (shelf === 'deeds') return 'deed'
  if (shelf === 'names' || /^[a-z\d-]+\.vyk$/i.test(piece.name ?? '')) return 'name'
  return map?.app === HOUSE_APP || map?.p === 'quenrix-badge' ? 'bought' : null
}
