/*
 * Checks the path from a wallet's pieces to the rows on the screen: filtering, the offered traits,
 * the grouping of labels, and the split into rows. The tests use plain data and render nothing.
 * Pieces are told apart by their key, which also serves as their name.
 */
import { expect, test } from 'vitest'
import type { AssetItem } from '../items/item.ts'
import { groupLabel } from '../items/item.ts'
import { type Filters, filtersOn, NO_FILTERS, shownItems, traitsOf } from './filters.ts'
import { groupsOf, partKey, rowsOf } from './groups.ts'

/**
 * A complete piece with defaults; a test states only the fields that matter to it.
 */
const item = (key: string, more: Partial<AssetItem> = {}): AssetItem => ({
  key,
  txid: '',
  name: key,
  collection: 'Owls',
  collectionId: null,
  contentType: null,
  reference: key,
  sourceId: 'mine',
  wallet: 'Mine',
  attributes: [],
  transferable: true,
  looks: () => ({ imageUrls: [], modelUrls: [] }),
  detail: () => [],
  ...more,
})
const eyes = (value: string) => ({ attributes: [{ name: 'Eyes', value }] })
/**
 * Ann and Bob share a collection but not a wallet or a trait value, and Cat has no traits, so each
 * filter below can separate them.
 */
const ITEMS = [
  item('Ann', eyes('Amber')),
  item('Bob', { ...eyes('Moonlit'), sourceId: 'old', wallet: 'Yours' }),
  item('Cat', { collection: 'Files' }),
]

// The search ignores case and outer spaces, and also finds trait values, wallet names and
// collections. A trait filter applies only to its own collection: "Moonlit" for Owls drops Ann but
// keeps Cat from Files.
test.each<[Partial<Filters>, string]>([
  [{}, 'Ann Bob Cat'],
  [{ search: ' aMBer ' }, 'Ann'],
  [{ search: 'yours' }, 'Bob'],
  [{ collection: 'Files' }, 'Cat'],
  [{ sourceId: 'mine', search: 'owls' }, 'Ann'],
  [{ traits: { Owls: { Eyes: 'Moonlit' } } }, 'Bob Cat'],
  [{ traits: { Owls: {} } }, 'Ann Bob Cat'],
])('the filters %o show %s', (filters, names) => {
  const shown = shownItems(ITEMS, { ...NO_FILTERS, ...filters })
  expect(shown.map(({ name }) => name).join(' ')).toBe(names)
})

test('active filters are counted, and a trait is only offered if pieces differ in it', () => {
  const traits = { Owls: { Eyes: 'Amber', Hat: 'None' }, Files: {} }
  expect(filtersOn({ search: 'x', collection: 'Owls', sourceId: '', traits })).toBe(3)
  // Cat has no eyes, and still the trait is offered, as Ann and Bob differ in it. A single piece
  // offers nothing to choose from, nor do 400 pieces with 400 different values.
  expect(traitsOf(ITEMS)).toEqual([['Eyes', ['Amber', 'Moonlit']]])
  expect(traitsOf(ITEMS.slice(0, 1))).toEqual([])
  expect(traitsOf(Array.from({ length: 400 }, (_, n) => item(`${n}`, eyes(`${n}`))))).toEqual([])
})

// "Memento" starts with the same letters but stays a group of its own.
test.each([
  ['The Memes', 'Memes'],
  ['skorvy library', 'Memes'],
  ['Memento', 'Memento'],
])('%s is grouped as %s', (label, group) => expect(groupLabel(label)).toBe(group))

test('groups of 25 start closed and those of 24 open, and only 300 pieces are drawn until the user wants all', () => {
  const many = (count: number, collection: string) =>
    Array.from({ length: count }, (_, n) => item(`${collection}${n}`, { collection }))
  const groups = groupsOf([...many(24, 'Small'), ...many(301, 'Large'), ...many(25, 'Middle')])
  const rows = (chosen: Record<string, boolean>, whole: string[] = []) =>
    rowsOf(groups, { chosen, whole: new Set(whole), columns: 3, withTools: false }).map(
      ({ kind, group }) => `${group.label} ${kind}`,
    )
  // The groups come largest first. Small has 24 pieces in 3 columns, so 8 rows of tiles.
  expect(rows({})).toEqual(['Large head', 'Middle head', 'Small head', ...Array(8).fill('Small tiles')])
  expect(rows({ Large: true, Small: false })).toEqual([
    'Large head',
    ...Array(100).fill('Large tiles'),
    'Large more',
    'Middle head',
    'Small head',
  ])
  // Lifting the limit for this part draws all 301 pieces: 100 full rows and one with a single
  // piece, and the "more" row goes away.
  const all = rows({ Large: true }, [partKey('Large', 'mine')])
  expect(all.filter((row) => row.startsWith('Large'))).toEqual(['Large head', ...Array(101).fill('Large tiles')])
})
