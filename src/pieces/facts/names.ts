// What a piece is called on screen, and its collection.
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import type { PieceMeta } from './meta.ts'

const NAME_OF_TYPE: ReadonlyMap<string, string> = new Map([
  ['image/png', 'a PNG picture'],
  ['image/jpeg', 'a JPEG picture'],
  ['image/gif', 'a GIF'],
  ['image/webp', 'a WebP picture'],
  ['image/svg+xml', 'an SVG picture'],
  ['text/html', 'a page'],
  ['application/pdf', 'a PDF'],
  ['video/mp4', 'a video'],
  ['application/json', 'a JSON file'],
  ['text/plain', 'a text file'],
])

function nameOfType(contentType: string | null): string {
  const [type = ''] = (contentType ?? '').split(';')
  return NAME_OF_TYPE.get(type) ?? (type.slice(type.indexOf('/') + 1 || type.length) || 'a piece')
}

/**
 * Returns the name to show for a piece. Pass its labels from `pieceMap(piece)` as `map`, and the field `extra` of
 * `cachedPieceMeta` as `extra`.
 */
export function pieceDisplayName(
  piece: Pick<Piece, 'name' | 'contentType'>,
  map: InscriptionMap | null,
  extra?: PieceMeta['extra'] | null,
): string {
  const said = (map?.name || piece.name || '').trim()
  if (map?.p === 'morvik-deed' && map.parcel) return said || `Deed of land · ${map.parcel}`
  if (map?.p === 'morvik-domain' && map.name) return /\.vyk$/i.test(map.name) ? map.name : `${map.name}.vyk`
  return said || extra?.title || nameOfType(piece.contentType)
}

type Collected = Pick<Piece, 'collectionId' | 'collectionName'>

export function collectionLabelOf(piece: Collected, map: InscriptionMap | null): string | null {
  if (map?.p === 'morvik-flag') return 'Flags'
  if (map?.p === 'morvik-board') return 'Board coins'
  const name = map?.collection || piece.collectionName
  if (name) return name
  const id = piece.collectionId || map?.collectionId
  return id ? `Collection ${id.slice(0, 8)}…` : null
}

/** Whether the piece is a user number, such as #8. */
export const isHandlePiece = (piece: Pick<Piece, 'collectionId'>, map: InscriptionMap | null): boolean =>
  (piece.collectionId || map?.collectionId)?.toLowerCase() === NUMBERS_COLLECTION_ID || map?.p === 'morvik-handle'
