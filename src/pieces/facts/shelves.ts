// The sixteen shelves for pieces, and which shelf a piece belongs on.
import {
  DEEDS_COLLECTION_ID,
  MEME_COLLECTION_ID,
  NAMES_COLLECTION_ID,
  NETWORK_COLLECTIONS,
} from '#chain/content/collections.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'

interface Shelf {
  id: string
  /** A symbol such as an emoji, or "vyk" for the head of the product's animal. */
  glyph: string
  name: string
  about: string
}

/** The shelves in the order in which they are shown. */
export const SHELVES = [
  { id: 'pictures', glyph: '📷', name: 'Pictures', about: 'pictures you made or were given' },
  { id: 'memes', glyph: '🖼️', name: 'Memes', about: 'the Skorvy Library: memes you claimed or made' },
  { id: 'videos', glyph: '🎬', name: 'Videos', about: 'videos, from Tazzlevid and anywhere else' },
  { id: 'audio', glyph: '🎵', name: 'Music and sound', about: 'audio files' },
  { id: 'files', glyph: '📄', name: 'Files', about: 'documents and anything else you keep on chain' },
  { id: 'pages', glyph: '🌐', name: 'Pages and apps', about: 'HTML on chain: pages, games, interactive pieces' },
  { id: 'tods', glyph: '◈', name: 'Tods', about: 'apps for the desktop, published on chain' },
  { id: 'caches', glyph: 'vyk', name: 'Caches', about: 'locked caches' },
  { id: 'deeds', glyph: '🏷️', name: 'Deeds', about: 'land in Grand Velmora' },
  { id: 'names', glyph: 'vyk', name: 'Names', about: '.vyk names' },
  { id: 'collections', glyph: '🗃️', name: 'Collections', about: 'pieces of collections: by collection' },
  { id: 'private', glyph: '🔒', name: 'Private', about: 'pictures kept out of search: unlisted, not secret' },
  { id: 'avatars', glyph: '🙂', name: 'Profile pictures', about: 'pictures made for a profile' },
  { id: 'banners', glyph: '🏳️', name: 'Banners', about: 'banners for a profile or a board' },
  { id: 'ads', glyph: '📣', name: 'Advertisements', about: 'pictures made for ads' },
  { id: 'other', glyph: '📦', name: 'Other', about: 'pieces that say nothing about what they are' },
] as const satisfies readonly Shelf[]

/**
 * `as const` keeps each id as a literal type, so this union follows the list: a misspelt shelf in
 * the tables below does not compile.
 */
export type ShelfId = (typeof SHELVES)[number]['id']

/**
 * Ids are looked up in lower case, so the keys must be in lower case too.
 */
const SHELF_OF_COLLECTION: ReadonlyMap<string, ShelfId> = new Map([
  [NETWORK_COLLECTIONS.images.id, 'pictures'],
  [NETWORK_COLLECTIONS.videos.id, 'videos'],
  [NETWORK_COLLECTIONS.tods.id, 'tods'],
  [NETWORK_COLLECTIONS.caches.id, 'caches'],
  [NETWORK_COLLECTIONS.files.id, 'files'],
  [NETWORK_COLLECTIONS.music.id, 'audio'],
  [DEEDS_COLLECTION_ID, 'deeds'],
  [NAMES_COLLECTION_ID, 'names'],
])

/** The shelf for the pieces of each protocol, which is their label `p`. */
const SHELF_OF_PROTOCOL: ReadonlyMap<string, ShelfId> = new Map([
  ['morvik-deed', 'deeds'],
  ['morvik-domain', 'names'],
  ['skorvy-library', 'memes'],
  ['morvik-cache', 'caches'],
  ['morvik-flag', 'collections'],
  ['morvik-board', 'collections'],
])

/**
 * The start of a type is enough, so parameters such as "; charset=utf-8" do not matter.
 */
const TYPES: readonly (readonly [start: string, shelf: ShelfId])[] = [
  ['image/', 'pictures'],
  ['video/', 'videos'],
  ['audio/', 'audio'],
  ['text/html', 'pages'],
]
/**
 * A type that matches no start, such as application/pdf, gives "files", and so does an empty one.
 */
const shelfOfType = (type: string): ShelfId => TYPES.find(([start]) => type.startsWith(start))?.[1] ?? 'files'

type Shelved = Pick<Piece, 'name' | 'collectionId' | 'contentType'>

/** Returns the shelf for a piece. Pass its labels from `pieceMap(piece)` as `map`. */
export function shelfOfPiece(piece: Shelved, map: InscriptionMap | null): ShelfId {
  const protocol = map?.p ?? ''
  // The collection in the labels goes before the one that the piece itself names. An empty id
  // counts as missing.
  const collection = (map?.collectionId || piece.collectionId || '').toLowerCase()
  const type = (piece.contentType ?? '').toLowerCase()
  // The order decides when several signs hold, because the first match wins. "collections" never
  // holds by itself: its row is there so that the protocols "morvik-flag" and "morvik-board" can
  // match it.
  const signs: readonly (readonly [shelf: ShelfId, holds: boolean])[] = [
    ['deeds', collection === DEEDS_COLLECTION_ID || /^deed of land/i.test(piece.name || map?.name || '')],
    ['names', collection === NAMES_COLLECTION_ID],
    ['memes', collection === MEME_COLLECTION_ID],
    ['caches', collection === NETWORK_COLLECTIONS.caches.id],
    ['collections', false],
    ['tods', collection === NETWORK_COLLECTIONS.tods.id || map?.type === 'tod'],
  ]
  // A row matches by its own sign or by the protocol's shelf. With the protocol "morvik-deed" in
  // the collection of tods, the row "deeds" comes first, so the piece is a deed.
  const plain = signs.find(([shelf, holds]) => holds || SHELF_OF_PROTOCOL.get(protocol) === shelf)?.[0]
  if (plain) return plain
  const shelf = shelfOfFile(protocol, collection, type)
  // Only pictures are divided further by scope and use. A video with the use "banner" stays with
  // the videos.
  return shelf === 'pictures' ? pictureShelf(map) : shelf
}

function shelfOfFile(protocol: string, collection: string, type: string): ShelfId {
  const shelf = SHELF_OF_COLLECTION.get(collection)
  // The collection of files and the protocol "morvik-file" say nothing about the content, so the
  // type decides. The protocol counts only if the collection has no shelf of its own: a
  // "morvik-file" with image/png in an unlisted collection becomes a picture, but in the music
  // collection it is audio.
  if (shelf === 'files' || (!shelf && protocol === 'morvik-file')) return shelfOfType(type)
  if (shelf) return shelf
  if (protocol === 'quenrix-image' || protocol === 'morvik-picture') return 'pictures'
  // Has to come before the type, or a PNG from an unlisted collection would land among the
  // pictures.
  if (collection) return 'collections'
  // An empty type is caught here, because `shelfOfType` would call it "files".
  return type ? shelfOfType(type) : 'other'
}

const SHELF_OF_USE: ReadonlyMap<string, ShelfId> = new Map([
  ['avatar', 'avatars'],
  ['banner', 'banners'],
  ['ad', 'ads'],
])

/**
 * The scope is checked before the use, so a private avatar is shelved as private. An unknown use
 * leaves the piece with the pictures.
 */
const pictureShelf = (map: InscriptionMap | null): ShelfId =>
  map?.scope === 'private' ? 'private' : (SHELF_OF_USE.get(map?.use ?? '') ?? 'pictures')
