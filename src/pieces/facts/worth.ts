// What a piece stands for. Whoever holds it has the number, the name or the land, or paid for it: it is never junk.
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { isHandlePiece } from './names.ts'
import { shelfOfPiece } from './shelves.ts'

export type Worth = 'number' | 'name' | 'deed' | 'bought'

/** Under these labels the network inscribes what people buy from it: minted pieces, the coins of boards, ranks. */
const HOUSE_APP = 'morvik'

/** null for what somebody just made, or was sent; `map` is `pieceMap(piece)`. */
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
