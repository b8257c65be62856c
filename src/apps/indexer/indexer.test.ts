/*
 * Checks the functions of the indexer that work on plain values, without any request: finding the
 * page for a search, summing up, grouping and printing records.
 */
import { expect, test } from 'vitest'
import { indented, placeOf, runsOf, shortOf, summaryOf } from './indexer.ts'

const TXID = 'ab'.repeat(32)

// Capital hex digits, a value of nothing but dots and a missing address lead nowhere, and "12?x"
// is cut to "12".
test.each([
  [`/quelvistor/tx/${TXID}`, { path: `txinfo/${TXID}`, title: 'Transaction ababababab…ababab' }],
  [`/quelvistor/tx/${TXID.toUpperCase()}`, null],
  ['/quelvistor/block/12?x', { path: 'block/12', title: 'Block 12' }],
  ['/quelvistor/address/..', null],
  [undefined, null],
])('reads which page a search leads to: %s', (go, place) => expect(placeOf(go)).toEqual(place))

test('sums up a record in one line', () => {
  expect(summaryOf({ record: { b: '', name: 'Tea', p: 'x' } })).toBe('Tea')
  expect(summaryOf({ record: null })).toBe('')
  // Here toString is not a function, so a plain conversion of b to a text would throw.
  expect(summaryOf({ record: { b: { toString: 1 }, name: 'Tea' } })).toBe('Tea')
  expect([shortOf(TXID), shortOf('short')]).toEqual(['ababababab…ababab', 'short'])
})

test('likes in a row are grouped, and each post stands alone', () => {
  const row = (id: number, tag: string, b = '') => ({ id, tag, height: 1, txid: TXID, record: { p: tag, b } })
  // The last like stays alone because only neighbours are grouped, and equal posts stay apart
  // because they have words.
  const rows = [row(9, 'like'), row(8, 'like'), row(7, 'post', 'Tea'), row(6, 'post', 'Tea'), row(5, 'like')]
  expect(runsOf(rows).map((run) => run.map(({ id }) => id))).toEqual([[9, 8], [7], [6], [5]])
})

test('a row without a record can be opened', () => {
  expect([indented({ p: 'a' }), indented(undefined)]).toEqual(['{\n  "p": "a"\n}', ''])
})
