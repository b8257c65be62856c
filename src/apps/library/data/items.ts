// The pieces that the Library lists. User numbers are left out.
import type { InscriptionMap, Piece, PublicSource } from '#common/types/wallet.ts'
import { contentUrlsOf, mediaKindOf } from '#pieces/facts/content.ts'
import { outpointKey, pieceOriginKey } from '#pieces/facts/keys.ts'
import { cachedPieceMeta, type PieceMeta, pieceMap } from '#pieces/facts/meta.ts'
import { collectionLabelOf, isHandlePiece, pieceDisplayName } from '#pieces/facts/names.ts'
import { type ShelfId, shelfOfPiece } from '#pieces/facts/shelves.ts'
import { type MadePiece, madeObjectUrls } from '#pieces/media/made.ts'
import { coverOf, mediaContentUrls, tagsOf } from '#pieces/media/media-items.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'

export interface LibraryItem {
  /** The outpoint where the piece is now. */
  key: string
  /**
   * The outpoint where the piece was inscribed or, if that is unknown, where it is now. The user's folder and name for
   * the piece are stored under this outpoint.
   */
  origin: string
  folder: ShelfId
  name: string
  /** The piece's name on chain, if the user gave it another one. */
  chainName?: string
  contentType: string | null
  size: number | null
  tags: readonly string[]
  collection: string | null
  fields: InscriptionMap | null
  /** The addresses where the piece's file can be read, in the order in which to try them. */
  urls: () => readonly string[]
  cover: readonly string[] | null
  /** The piece as the wallet holds it. */
  ordinal?: Piece
  sourceId?: string
  wallet?: string
  extra?: PieceMeta['extra']
  /** Made on this device, and not yet listed by the wallet. */
  coming?: true
  /** The index says that the user holds it, but the wallet has not found it. */
  indexOnly?: true
}

/** Whether the wallet can send or sell the piece. */
export const isAtHand = ({ coming, indexOnly }: LibraryItem): boolean => !coming && !indexOnly

interface Held {
  item: LibraryItem
  wallet: string | undefined
}

// Items are reused while their piece stays the same: new labels for some pieces must not redraw the cards of all
// others.
const built = new WeakMap<Piece, Held>()

function heldItem(piece: Piece, wallet: string | undefined): LibraryItem | null {
  const fields = pieceMap(piece)
  if (isHandlePiece(piece, fields)) return null
  const known = built.get(piece)
  if (known && known.item.fields === fields && known.wallet === wallet) return known.item
  const origin = pieceOriginKey(piece)
  const meta = cachedPieceMeta(origin)
  const contentType = piece.contentType ?? meta?.type ?? null
  const typed = { ...piece, contentType }
  const item: LibraryItem = {
    key: outpointKey(piece.outpoint),
    origin,
    contentType,
    fields,
    ordinal: piece,
    sourceId: piece.sourceId,
    folder: shelfOfPiece(typed, fields),
    name: pieceDisplayName(typed, fields, meta?.extra),
    size: piece.size ?? meta?.size ?? null,
    tags: tagsOf(fields?.tags),
    collection: collectionLabelOf(piece, fields),
    urls: () => contentUrlsOf(piece),
    cover: coverOf(fields?.image),
    ...(wallet !== undefined && { wallet }),
    ...(meta?.extra && { extra: meta.extra }),
  }
  built.set(piece, { item, wallet })
  return item
}

/**
 * A piece just made on this device. Its file is taken from memory if it is still there, and otherwise from the network.
 */
function comingItem({ key, origin, folder, name, contentType, size, tags, fields }: MadePiece): LibraryItem {
  const own = madeObjectUrls.get(key)
  return {
    key,
    origin,
    folder,
    name,
    contentType,
    size,
    tags,
    fields,
    cover: null,
    coming: true,
    collection: fields.collection ?? null,
    urls: () => [...(own ? [own] : []), ...mediaContentUrls(origin)],
  }
}

interface Sources {
  /** The pieces that the wallet lists, and then those that were loaded later from big collections. */
  pieces: readonly Piece[]
  wallets: readonly Pick<PublicSource, 'id' | 'label'>[]
  made: readonly MadePiece[]
  /** The memes that the index says the user holds. */
  memes: readonly LibraryItem[]
}

/**
 * Returns every piece once, except user numbers: first those that were just made, then those in the wallets, and last
 * those that only the index knows.
 */
export function buildLibraryItems({ pieces, wallets, made, memes }: Sources): LibraryItem[] {
  const labels = new Map(wallets.map(({ id, label }) => [id, label]))
  const held = new Map<string, LibraryItem>()
  for (const piece of pieces) {
    const item = heldItem(piece, labels.get(piece.sourceId))
    if (item && !held.has(item.key)) held.set(item.key, item)
  }
  const coming = made.filter(({ key }) => !held.has(key)).map(comingItem)
  const known = new Set(coming.map(({ key }) => key))
  return [...coming, ...held.values(), ...memes.filter(({ key }) => !held.has(key) && !known.has(key))]
}

/** Returns the list with the names that the user gave to pieces, in place of the names on chain. */
export function withOwnNames(
  items: readonly LibraryItem[],
  names: Readonly<Record<string, string>>,
): readonly LibraryItem[] {
  if (Object.keys(names).length === 0) return items
  return items.map((item) => {
    const own = names[item.origin]
    return own && own !== item.name ? { ...item, name: own, chainName: item.name } : item
  })
}

/** Turns a song or a video of the Library into an item for the player. */
export const toPlayerItem = (item: LibraryItem): PlayerItem => ({
  key: item.key,
  name: item.name,
  contentType: item.contentType,
  origin: item.origin,
  cover: item.cover,
  kind: mediaKindOf(item.contentType) === 'video' ? 'video' : 'audio',
  urls: item.urls(),
  by: item.fields?.artist ?? item.wallet ?? null,
})
