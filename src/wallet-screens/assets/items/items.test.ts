/*
 * Checks how pieces and the reader's facts become items, and which of those items may then be
 * burned. Small builders make a piece from one letter plus the fields that a test cares about, and
 * facts that speak of the same letter. The burning tests feed real items into `sortForBurning` and
 * supply both of its questions, about user numbers and about bought pieces, so that neither the
 * reader nor the wallet is called.
 */
import { expect, test } from 'vitest'
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import type { Piece } from '#common/types/wallet.ts'
import { samplePiece } from '../../../../test/samples.ts'
import { burnedText, nothingBurned, sortForBurning } from '../burning/burnable.ts'
import { ordinalItems } from './ordinals.ts'
import { type CoinVerdict, NO_FACTS, parcelOf, type ReaderFacts } from './reader-facts.ts'

/**
 * Has the form of a real outpoint as long as the letter is a hex digit, which is why the tests
 * stay within a to f.
 */
const at = (letter: string) => `${letter.repeat(64)}_0`
/**
 * Clears whatever could give a piece a name, a collection or a worth, so that a result can only
 * come from the fields that a test adds.
 */
const nameless = { name: null, collectionId: null, collectionName: null, map: null, attributes: [] }
/**
 * `more` comes last, so a test's own fields win over the cleared ones.
 */
const piece = (letter: string, more: Partial<Piece>): Piece =>
  samplePiece({ ...nameless, outpoint: at(letter), origin: at(letter), mintNumber: null, ...more })
const number = (n: number): Partial<Piece> => ({ name: `User Number ${n}`, collectionId: NUMBERS_COLLECTION_ID })
/**
 * A reader's list with one entry. It matters even to pieces that are not in it: once the list has
 * an entry, a claim that is missing there no longer counts as live.
 */
const saw = (letter: string, n: number) => new Map([[at(letter), { outpoint: at(letter), number: n, address: '1x' }]])
const verdict = (letter: string, said: CoinVerdict) => new Map([[at(letter), said]])
const named = (pieces: Piece[], facts: Partial<ReaderFacts> = {}) =>
  ordinalItems(pieces, { ...NO_FACTS, ...facts }, () => 'Mine').map(({ name }) => name)

// The first three rows differ only in the reader's list. If it is empty, the claim to number 7 is
// believed; if it holds this piece, the claim is confirmed; if it only holds piece b, the claim
// gets a warning. The last row has nothing to go by and falls back to the shortened outpoint.
test.each<[string, Partial<Piece>, Partial<ReaderFacts>]>([
  ['User Number 7', number(7), {}],
  ['User Number 7', number(7), { numbers: saw('a', 7) }],
  ['not the live #7 · User Number 7', number(7), { numbers: saw('b', 9) }],
  [
    'Not the real #7 · User Number 7',
    number(7),
    { coins: verdict('a', { verdict: 'old', number: 7, realHolder: null }) },
  ],
  ['User Number 9', {}, { numbers: saw('a', 9) }],
  ['⚠ ada.vyk', { name: 'ada.vyk' }, { names: new Map([['ada.vyk', at('c')]]) }],
  ['ada.vyk', { name: 'ada.vyk' }, { names: new Map([['ada.vyk', at('a')]]) }],
  [
    'Duplicate card, not the deed: Deed of land',
    { name: 'Deed of land' },
    { deeds: new Map([[at('a'), 'duplicate']]) },
  ],
  ['#31', { mintNumber: 31 }, {}],
  ['aaaaaa…aa_0', {}, {}],
])('piece %# is shown as "%s"', (shown, about, facts) => expect(named([piece('a', about)], facts)[0]).toBe(shown))

test('sites and small apps have collections of their own', () => {
  // Both pieces may share an outpoint, because each piece becomes an item of its own and
  // duplicates are not merged.
  const made = ['quenrix-files-v1', 'quenrix-tods-v1'].map((collectionId) => piece('a', { collectionId }))
  const groups = ordinalItems(made, NO_FACTS, () => 'Mine').map(({ collection }) => collection)
  expect(groups).toEqual(['Quenrix Files', 'Quenrix Tods'])
})

test('a collection without a name is named after its pieces', () => {
  // Has an id but no collection name, so the heading is the piece's name without " #4".
  const cat = piece('a', { name: 'Harbour Cats #4', collectionId: 'harbourcats1' })
  expect(ordinalItems([cat], NO_FACTS, () => 'Mine')[0]?.collection).toBe('Harbour Cats')
})

test('a user number that only the reader sees is listed after the held pieces', () => {
  // The held piece comes first, so the second item is the one built from the reader's entry for b.
  const [, seen] = ordinalItems([piece('a', number(7))], { ...NO_FACTS, numbers: saw('b', 9) }, () => 'Mine')
  expect([seen?.name, seen?.detail().find(([label]) => label === 'Description')?.[1]]).toEqual([
    'User Number 9',
    "Seen by the reader; not yet by this wallet's own scan.",
  ])
})

test('a user number is shown as its coin, even if its own file is a text', () => {
  // The text type must give way here: the live number 7 decides both the content type and the
  // picture.
  const own = piece('a', { ...number(7), contentType: 'text/plain' })
  const [item] = ordinalItems([own], { ...NO_FACTS, numbers: saw('a', 7) }, () => 'Mine')
  // The grid only draws an item's own pictures if its type is one.
  expect([item?.contentType, item?.looks().imageUrls]).toEqual(['image/png', [expect.stringMatching('/coin/7.png')]])
})

test('a deed names its parcel', () => {
  const parcel = [{ name: 'Parcel', value: 'plot 4.12' }]
  expect(parcelOf(piece('a', { collectionId: 'quenrix-deeds-v1', attributes: parcel }))).toBe('4.12')
  expect(parcelOf(piece('a', { name: 'Deed of land · 17.3' }))).toBe('17.3')
  // "Indeed" contains "deed", but that alone does not make the piece a deed.
  expect(parcelOf(piece('a', { name: 'Indeed 17.3' }))).toBe(null)
})

const land = (parcel: string) => ({ app: 'morvik', p: 'morvik-deed', parcel })
// Pieces with a warning about a name or a deed lose their worth and may burn, while true ones are
// kept. The second deed row shows that the verdict "not-a-number" does not take away a deed's
// worth.
test.each<[shown: string, keeps: boolean, about: Partial<Piece>, facts?: Partial<ReaderFacts>]>([
  ['ada.vyk', true, { map: { app: 'morvik', p: 'morvik-domain', name: 'ada' } }],
  ['⚠ ada.vyk', false, { name: 'ada.vyk' }, { names: new Map([['ada.vyk', at('c')]]) }],
  ['Deed of land · 119.0', true, { map: land('119.0') }],
  [
    'Deed of land · 119.0',
    true,
    { map: land('119.0') },
    { coins: verdict('a', { verdict: 'not-a-number', realHolder: null }) },
  ],
  [
    'Duplicate card, not the deed: aaaaaa…aa_0',
    false,
    { map: land('119.0') },
    { deeds: new Map([[at('a'), 'duplicate']]) },
  ],
  ['Tide Owl #7', true, { name: 'Tide Owl #7', collectionId: 'owls', map: { app: 'morvik', type: 'ord' } }],
  ['A drawing', false, { name: 'A drawing', map: { app: 'quenrix', type: 'ord' } }],
])('%s is kept from burning: %s', async (shown, keeps, about, facts = {}) => {
  const own = piece('a', about)
  const items = ordinalItems([own], { ...NO_FACTS, ...facts }, () => 'Mine')
  expect(items[0]?.name).toBe(shown)
  // Clears a nameless piece of being a user number. Without this answer it would be kept as
  // unsure, and a row could pass for the wrong reason.
  const answers = new Map<string, CoinVerdict>([[at('a'), { verdict: 'not-a-number', realHolder: null }]])
  const { burn } = await sortForBurning(
    new Set([at('a')]),
    items,
    [own],
    async () => answers,
    async () => [],
  )
  expect(burn).toHaveLength(keeps ? 0 : 1)
})

test('user numbers, bought pieces and pieces that nobody can identify are not burned', async () => {
  const pieces = [
    piece('a', number(7)),
    piece('b', { name: 'Junk', collectionId: 'x' }),
    piece('c', {}),
    piece('d', {}),
    piece('e', {}),
    piece('f', { name: 'A drawing from the market' }),
  ]
  const facts = { ...NO_FACTS, coins: verdict('a', { verdict: 'real', number: 7, realHolder: null }) }
  const items = ordinalItems(pieces, facts, () => 'Mine')
  // Piece e is left out on purpose: no answer is not the same as "not-a-number".
  const answers = new Map<string, CoinVerdict>([
    [at('c'), { verdict: 'not-a-number', realHolder: null }],
    [at('d'), { verdict: 'real', number: 3, realHolder: null }],
  ])
  const sort = (...letters: string[]) =>
    sortForBurning(
      new Set(letters.map(at)),
      items,
      pieces,
      async () => answers,
      async (asked) => asked.filter((outpoint) => outpoint === at('f')),
    )

  // a is kept as a confirmed number and d because of its verdict, which makes 2. b has a name and
  // is not asked about, c is cleared, and e has no answer and counts as unsure.
  expect(await sort('a', 'b', 'c', 'd', 'e')).toEqual({ burn: [at('b'), at('c')], kept: { number: 2 }, unsure: 1 })
  expect(await sort('b', 'f')).toEqual({ burn: [at('b')], kept: { bought: 1 }, unsure: 0 })
  expect(nothingBurned(await sort('a'))).toBe('Nothing burned: a real user number is never burned.')
  // This `bought` is counted by the burn itself, not by the sorting before it, and the text must
  // add the two.
  const burned = { txid: '', burned: 2, reclaimed: 90_000, gained: 1_234, refused: [], bought: 1 }
  expect(burnedText(burned, await sort('a', 'b', 'c'))).toBe(
    'Burned 2 and reclaimed 1,234 satoshis. Kept 1 real user number. Kept 1 piece that was paid for.',
  )
})
