/*
 * Checks the functions that turn a piece's raw fields and its labels into what the screens show:
 * shelf, name, collection, kind of file, size and addresses. Each table row spreads a few fields
 * over a piece that says nothing about itself, so the expected value comes from that row alone.
 * The labels are passed separately, as the functions want them, and no row needs a network or
 * stored details.
 */
import { expect, test } from 'vitest'
import { NETWORK_COLLECTIONS, NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { samplePiece } from '../../../test/samples.ts'
import { contentUrlsOf, mediaKindOf } from './content.ts'
import { collectionLabelOf, isHandlePiece, pieceDisplayName } from './names.ts'
import { shelfOfPiece } from './shelves.ts'

/** A piece that says nothing about itself. */
const PIECE = samplePiece({
  name: null,
  contentType: null,
  collectionId: null,
  collectionName: null,
  origin: null,
  map: null,
  contentUrl: '',
  contentUrls: [],
})

// Several rows hold two signs that disagree, to fix which one wins. The protocol "skorvy-library"
// beats the collection of files, the music collection beats the type image/png, and the scope
// "private" beats the use "avatar". A "morvik-file" without a type still goes to "files", while a
// piece without any sign goes to "other".
test.each<[string, Partial<Piece>, InscriptionMap | null]>([
  ['deeds', { name: 'deed OF land 4.12' }, null],
  ['deeds', { collectionId: 'Quenrix-Deeds-v1' }, null],
  ['names', {}, { p: 'morvik-domain' }],
  ['memes', {}, { p: 'skorvy-library', collectionId: NETWORK_COLLECTIONS.files.id }],
  ['collections', { contentType: 'image/png' }, { p: 'morvik-flag' }],
  ['tods', {}, { type: 'tod' }],
  ['avatars', {}, { collectionId: NETWORK_COLLECTIONS.images.id, use: 'avatar' }],
  ['private', {}, { collectionId: NETWORK_COLLECTIONS.images.id, use: 'avatar', scope: 'private' }],
  ['ads', { contentType: 'image/png' }, { p: 'morvik-file', use: 'ad' }],
  ['pages', { contentType: 'text/html', collectionId: NETWORK_COLLECTIONS.files.id }, null],
  ['collections', {}, { collectionId: NETWORK_COLLECTIONS.tokens.id }],
  ['audio', { collectionId: NETWORK_COLLECTIONS.music.id, contentType: 'image/png' }, null],
  ['files', {}, { p: 'morvik-file' }],
  ['videos', { contentType: 'Video/mp4' }, null],
  ['other', {}, null],
])('a piece is put on the shelf "%s": %o, %o', (shelf, piece, map) =>
  expect(shelfOfPiece({ ...PIECE, ...piece }, map)).toBe(shelf),
)

// The title from the index counts only after the labels and the wallet's own name, but before the
// type. For "image/" nothing is left after the slash, so the name falls back to "a piece".
test.each<[string, Partial<Piece>, InscriptionMap | null, string?]>([
  ['Deed of land · 4.12', {}, { p: 'morvik-deed', parcel: '4.12' }],
  ['ada.vyk', {}, { p: 'morvik-domain', name: 'ada' }],
  ['ada.VYK', {}, { p: 'morvik-domain', name: 'ada.VYK' }],
  ['From the labels', { name: 'From the wallet' }, { name: ' From the labels ' }],
  ['From the index', { contentType: 'image/png' }, null, 'From the index'],
  ['a page', { contentType: 'text/html; charset=utf-8' }, null],
  ['avif', { contentType: 'image/avif' }, null],
  ['a piece', { contentType: 'image/' }, null],
  ['a piece', {}, null],
])('a piece is called "%s": %o, %o', (name, piece, map, title) =>
  expect(pieceDisplayName({ ...PIECE, ...piece }, map, title ? { title } : null)).toBe(name),
)

test('the facts of a piece give its collection, kind, size and addresses', () => {
  expect(collectionLabelOf(PIECE, { p: 'morvik-board', collection: 'x' })).toBe('Board coins')
  expect(collectionLabelOf({ ...PIECE, collectionId: '0123456789' }, null)).toBe('Collection 01234567…')
  expect(isHandlePiece({ collectionId: NUMBERS_COLLECTION_ID.toUpperCase() }, null)).toBe(true)
  // The pattern for text is not anchored at its end, so "; charset=utf-8" does no harm. Null is
  // read as an empty type, which no pattern matches.
  expect(['model/gltf+json', 'application/json; charset=utf-8', 'font/woff', null].map(mediaKindOf)).toEqual([
    'model',
    'text',
    'none',
    'none',
  ])
  // 10,239 bytes are just under 10 KB and keep a decimal; 1,048,575 bytes are still counted in KB,
  // although they round to 1024.
  expect([null, 1, 1536, 10_239, 10_240, 1_048_575, 1_048_576].map(formatBytes)).toEqual([
    '',
    '1 bytes',
    '1.5 KB',
    '10.0 KB',
    '10 KB',
    '1024 KB',
    '1.0 MB',
  ])
  // Both fields hold the same address, which must come back once, followed by the two built from
  // the outpoint.
  const [first, ...others] = contentUrlsOf({
    ...PIECE,
    contentUrls: ['https://a.example/x'],
    contentUrl: 'https://a.example/x',
  })
  expect(first).toBe('https://a.example/x')
  expect(others).toEqual([
    expect.stringMatching(/api\/content\/(d4)+_0$/),
    expect.stringMatching(/\/content\/(d4)+_0$/),
  ])
})
