import { expect, test } from 'vitest'
import { placeOf, shortOf, summaryOf } from './indexer.ts'

const TXID = 'ab'.repeat(32)

test.each([
  [`/quelvistor/tx/${TXID}`, { path: `txinfo/${TXID}`, title: 'Transaction ababababab…ababab' }],
  [`/quelvistor/tx/${TXID.toUpperCase()}`, null],
  ['/quelvistor/block/12?x', { path: 'block/12', title: 'Block 12' }],
  ['/quelvistor/address/..', null],
  [undefined, null],
])('a search that leads to %s', (go, place) => expect(placeOf(go)).toEqual(place))

test('a record in one line', () => {
  expect(summaryOf({ record: { b: '', name: 'Tea', p: 'x' } })).toBe('Tea')
  expect(summaryOf({ record: null })).toBe('')
  expect([shortOf(TXID), shortOf('short')]).toEqual(['ababababab…ababab', 'short'])
})
