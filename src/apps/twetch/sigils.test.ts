/*
 * Checks the rules for naming, grouping, counting and sorting Sigils and collections, the readers
 * of typed text, and the line shown beside a Twetch page. The cases call the functions directly on
 * small samples, where each test overrides just the fields its rule depends on.
 */
import { expect, test } from 'vitest'
import { readTestAmount } from '#common/texts/test-amount.ts'
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { sampleSigil, sampleState } from '../../../test/samples.ts'
import { hereOf } from './layer/here.ts'
import { readUserNumber } from './link/user-number.ts'
import { readRecipient } from './recipient.ts'
import {
  findCollection,
  groupSigils,
  heldCounter,
  ordered,
  sigilCollectionName,
  sigilMarketCollection,
  sigilName,
  traitShare,
} from './sigils.ts'

const id = 'c'.repeat(64)
const lock = 'ab'.repeat(20)
/**
 * The cast hides the fields that are not filled in, so a function under test that starts to read
 * another field gets undefined until it is added here.
 */
const market = (change: Partial<MarketCollection>) =>
  ({ id, lock, name: 'Café del Mar!', floorSats: null, volumeSats: 0, ...change }) as MarketCollection
/**
 * Clears the names that come before the collection's name, so that the fallbacks can be seen.
 */
const unnamed = { name: null, seriesName: null }

// Number 0 must still be shown, so a check for truthiness would fail the 'Owl #0' case.
test.each<[Partial<SigilAsset>, string]>([
  [{ name: 'Egg' }, 'Egg'],
  [{ ...unnamed, seriesName: 'Owl', number: 0 }, 'Owl #0'],
  [{ ...unnamed, collectionName: 'Tide', number: null }, 'Tide'],
  [{ ...unnamed, number: 7 }, 'Other Sigils #7'],
])('a Sigil with %o is called %s', (sigil, name) => expect(sigilName(sampleSigil(sigil))).toBe(name))

// A market collection given outright is used in version 2 as well.
test('a Sigil takes its collection id as its market collection only in version 1', () => {
  expect(sigilMarketCollection({ version: 1, collectionId: id })).toBe(id)
  expect(sigilMarketCollection({ version: 2, collectionId: id })).toBeNull()
  expect(sigilMarketCollection({ version: 2, collectionId: 'x', marketCollection: id })).toBe(id)
  expect(sigilCollectionName(sampleSigil(unnamed))).toBe('Other Sigils')
})

test('Sigils are grouped by collection, the largest first, and those without a number come last', () => {
  const of = (collectionName: string, number: number | null) => sampleSigil({ ...unnamed, collectionName, number })
  const sigils = [of('A', 2), of('B', null), of('B', 17), of('C', 5), of('B', 4), of('A 7', null)]
  const shown = (filter: string) =>
    groupSigils(sigils, filter).map(({ label, sigils: members }) => [label, ...members.map(({ number }) => number)])
  // A blank filter keeps everything. B leads with three members; the groups of one stay in the
  // order they first appeared.
  expect(shown(' ')).toEqual([
    ['B', 4, 17, null],
    ['A', 2],
    ['C', 5],
    ['A 7', null],
  ])
  // '7' finds 17 by its number and 'A 7' by its name, and the other members of B drop out.
  expect(shown('7')).toEqual([
    ['B', 17],
    ['A 7', null],
  ])
})

// The first matches by lock despite its capitals, the second matches both ways but counts once,
// and the third names another collection, so its equal lock is ignored: 2 in all.
test('every Sigil in the wallet counts once, by its market collection or by its lock', () => {
  const heldOf = heldCounter([
    sampleSigil({ issuerPubKey: lock.toUpperCase() }),
    sampleSigil({ marketCollection: id, issuerPubKey: lock }),
    sampleSigil({ marketCollection: 'other', issuerPubKey: lock }),
  ])
  expect(heldOf(market({}))).toBe(2)
})

// By floor, 2 comes before 9 and null goes last; by trade, the volume of 1 beats the two zeros.
test('collections without a floor price come last', () => {
  const none = market({})
  const high = market({ floorSats: 9, volumeSats: 1 })
  const low = market({ floorSats: 2 })
  expect(ordered([none, high, low], 'floor')).toEqual([low, high, none])
  expect(ordered([none, high, low], 'traded')[0]).toBe(high)
})

// Shares below 1% get two decimals, others one: 3 of 1000 is 0.30%, 10 of 1000 is 1.0%. No count,
// or nothing in circulation, gives null instead of a division by zero.
test.each([
  [3, 1000, '0.30%'],
  [25, 1000, '2.5%'],
  [10, 1000, '1.0%'],
  [null, 1000, null],
  [3, 0, null],
])('says how rare a trait is that %s of %s have', (count, circulating, share) =>
  expect(traitShare(count, circulating)).toBe(share),
)

const ADDRESS = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
test.each([
  ['#13', 13],
  [' 13 ', 13],
  [ADDRESS, ADDRESS],
])('"%s" is accepted as a recipient', (typed, found) => expect(readRecipient(typed)).toBe(found))
// A user number may have nine digits at most, so ten are refused; one extra character spoils the
// address.
test.each(['', '#0123456789', 'ann', `${ADDRESS}0`])('"%s" is refused as a recipient', (typed) =>
  expect(() => readRecipient(typed)).toThrow('Give a Bitcoin SV address, or a Twetch user number such as #13.'),
)

test.each([
  ['#4,242', 4242],
  [' 4242 ', 4242],
  ['42a', null],
  ['0', null],
  ['', null],
])('reads the user number "%s"', (typed, user) => expect(readUserNumber(typed)).toBe(user))

test('reads an amount of test coins', () => {
  // Case and outer spaces do not matter for 'ALL', commas are dropped, and 12.9 is cut down to 12.
  expect(['', ' ALL ', '1,000', '12.9'].map(readTestAmount)).toEqual([null, null, 1000, 12])
  for (const typed of ['0', '-5', 'some']) expect(() => readTestAmount(typed)).toThrow('Give an amount in test sats')
})

test('says what a page of Twetch has to do with the wallet', () => {
  const { sources } = sampleState()
  const [own] = sources
  if (own) own.twetch = { userId: 7 }
  const state = { sources, sigils: [sampleSigil({ issuerPubKey: lock })] }
  // Tests pass an empty list to see what happens when the market does not know the collection.
  const here = (page: Parameters<typeof hereOf>[0], collections = [market({})]) => hereOf(page, state, collections)

  expect(here({ kind: 'user', userId: 7, collection: false })).toEqual({
    text: "This is you: Quenrix holds #7's keys, in Quenrix",
  })
  expect(here({ kind: 'user', userId: 8, collection: false })?.target).toEqual({ sendTo: '#8' })
  // The page gives only a slug, so the match must come from the name 'Café del Mar!' without its
  // accent, capitals and punctuation.
  const page = { kind: 'collection', id: null, slug: 'cafe-del-mar' } as const
  expect(here(page)).toMatchObject({
    text: 'You hold 1 of Café del Mar! · see them in Quenrix',
    target: { collection: id },
  })
  // With no collection to match, the slug itself becomes the target and no holding is claimed.
  expect(here(page, [])).toMatchObject({
    text: 'this collection in Quenrix: in 3D where it can be',
    target: { collection: 'cafe-del-mar' },
  })
  expect(here({ kind: 'wallet' })?.text).toBe('1 Twetch account is in Quenrix')
  expect(here({ kind: 'post', txid: id })).toBeNull()
  // An empty search must not match the first collection by accident.
  expect(findCollection([market({})], '')).toBeUndefined()
})
