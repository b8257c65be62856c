/*
 * Feeds placeVersions five versions newest first and checks lane and parent row, so it covers the
 * sorting, a branch, and a parent that the history lacks.
 */
import { expect, test } from 'vitest'
import { placeVersions } from './lanes.ts'

test('a version written from an older one branches off', () => {
  const versions = [['1'], ['2', '1'], ['3', '2'], ['4', '1'], ['5', 'unknown']].map(
    ([txid = '', parent = null], ts) => ({
      txid,
      parent,
      ts,
      title: '',
    }),
  )
  expect(placeVersions(versions.toReversed()).map(({ lane, from }) => [lane, from?.row])).toEqual([
    [0, undefined],
    [0, 0],
    [0, 1],
    [1, 0],
    [2, undefined],
  ])
})
