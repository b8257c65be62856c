/*
 * Writes pages through the encyclopedia's own functions and reads them back from a network that
 * runs for these tests. That network is opened once, and its hosts are set before any page is read
 * or written. Both tests share it, so the second one uses a subject of its own. Before a write,
 * `be` chooses whose wallet signs it.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { readLists, readPage, readVersion, writeVersion } from '../../../../src/apps/encyclopedia/pages.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

const be = (name: string) => fakeFacade({ wallet: walletOf(network, person(name)) })
const page = { subject: 'tea', title: 'Tea', parent: null, edges: [] }

test('if two people edit a page, its history has both texts, and its links name new pages', async () => {
  be('ann')
  const first = await writeVersion({ ...page, body: 'Leaves, [[water]] and [[tea]].' })
  be('bob')
  const second = await writeVersion({ ...page, body: 'Milk first.', parent: first })
  const { body, history, edges } = await readPage('tea')
  // The order of the history is left open here; only the link from each version to its parent
  // counts.
  expect([body, history.map(({ txid, parent }) => [txid, parent])]).toEqual([
    'Milk first.',
    expect.arrayContaining([
      [second, first],
      [first, null],
    ]),
  ])
  expect(await readVersion(first)).toBe('Leaves, [[water]] and [[tea]].')
  // The link from the page to itself gives no edge, and the link to water outlasts a second
  // version without links.
  expect(edges.map(({ object }) => object)).toEqual(['water'])
  expect((await readLists()).found).toEqual([{ subject: 'water', edges: 1 }])
})

test('a version of a page is not written if there is no place for its text', async () => {
  // The flag belongs to the shared network, so it is set back after the refused write.
  network.apps.wiki.lost = true
  await expect(writeVersion({ ...page, subject: 'rain', body: 'Wet.' })).rejects.toThrow('Nothing was written')
  network.apps.wiki.lost = false
  expect((await readPage('rain')).current).toBeNull()
})
