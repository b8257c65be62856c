/*
 * Checks how wallet pieces and freshly made ones merge into one list, and how that list is then
 * renamed, sorted and searched. Pieces get outpoints made of one repeated hex digit, so a single
 * letter ties a piece to its key, its folder and its own name. The sort and search tables share
 * one list and compare only names, in order.
 */
import '../../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import type { Piece } from '#common/types/wallet.ts'
import type { MadePiece } from '#pieces/media/made.ts'
import { MAIN_ID, samplePiece } from '../../../../test/samples.ts'
import { buildLibraryItems, type LibraryItem, withOwnNames } from './items.ts'
import { type LibrarySort, type Place, shownItems, sortedItems } from './shown.ts'

const key = (digit: string) => `${digit.repeat(64)}_0`
/**
 * `change` is spread last and replaces `map` whole, so a caller that adds tags must repeat the
 * name there.
 */
const held = (digit: string, name: string, change: Partial<Piece> = {}) =>
  samplePiece({ txid: digit.repeat(64), name, map: { name }, sourceId: MAIN_ID, ...change })
const made: MadePiece = {
  key: key('e'),
  origin: key('e'),
  folder: 'files',
  name: 'New',
  contentType: 'text/plain',
  size: 4,
  ts: 0,
  tags: ['tide'],
  fields: { scope: 'private' },
}
const wallets = [{ id: MAIN_ID, label: 'Quenrix' }]
const build = (pieces: readonly Piece[], more: Partial<Parameters<typeof buildLibraryItems>[0]> = {}) =>
  buildLibraryItems({ pieces, wallets, made: [], memes: [], ...more })
const names = (items: readonly LibraryItem[]) => items.map(({ name }) => name)

test('new pieces come first, each piece is listed once, and user numbers are left out', () => {
  const owl = held('a', 'Owl')
  const number = held('b', 'User Number 7', { collectionId: NUMBERS_COLLECTION_ID })
  // `owl` is passed twice to show that the second entry with the same outpoint is dropped.
  const items = build([owl, owl, number], { made: [made] })
  expect(names(items)).toEqual(['New', 'Owl'])
  expect(items[1]).toMatchObject({ key: key('a'), wallet: 'Quenrix', folder: 'collections' })
  // Once the wallet lists the new piece, only the wallet's entry is shown.
  expect(names(build([held('e', 'Listed')], { made: [made] }))).toEqual(['Listed'])
  // A card of a piece that did not change is not drawn again.
  expect(build([owl])[0]).toBe(items[1])
  // Own names are looked up by origin, which for this piece equals its key.
  const [, named] = withOwnNames(items, { [key('a')]: 'Uhu' })
  expect(named).toMatchObject({ name: 'Uhu', chainName: 'Owl' })
})

const ITEMS = build([
  held('a', 'Piece 10', { size: 1, contentType: 'image/png' }),
  held('b', 'piece 9', { size: null, contentType: 'audio/mpeg', collectionId: 'quenrix-music-v1' }),
  held('c', 'Ärger', { size: 5, contentType: 'image/png', map: { name: 'Ärger', tags: 'Night, north' } }),
])

// Numbers compare by value, so 9 comes before 10, and Ä sorts as A. A null size counts as 0. Equal
// kinds fall back to the name.
test.each<[LibrarySort, string[]]>([
  ['new', ['Piece 10', 'piece 9', 'Ärger']],
  ['name', ['Ärger', 'piece 9', 'Piece 10']],
  ['name-desc', ['Piece 10', 'piece 9', 'Ärger']],
  ['big', ['Ärger', 'Piece 10', 'piece 9']],
  ['kind', ['piece 9', 'Ärger', 'Piece 10']],
])('sorts pieces by %s', (sort, expected) => expect(names(sortedItems(ITEMS, sort))).toEqual(expected))

// "bbbb" could begin an outpoint, so it is also compared with the start of each key. "b_0" has
// that form too, but the keys have 64 digits before the underscore. A null folder gives nothing,
// whatever the search.
test.each<[string, Place, string[]]>([
  ['', {}, ['Piece 10', 'piece 9', 'Ärger']],
  [' NIGHT ', {}, ['Ärger']],
  ['audio', {}, ['piece 9']],
  ['bbbb', {}, ['piece 9']],
  ['b_0', {}, []],
  ['', { shelf: 'audio' }, ['piece 9']],
  ['', { shelf: 'collections', collection: 'Pixel Foxes' }, ['Piece 10', 'Ärger']],
  ['', { folder: 'sea000' }, ['Ärger']],
  ['piece', { folder: null }, []],
])('finds the pieces for "%s" at %o', (search, place, expected) => {
  expect(names(shownItems(ITEMS, { search, place, put: { [key('c')]: 'sea000' } }))).toEqual(expected)
})
