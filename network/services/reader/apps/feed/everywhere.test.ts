/*
 * Fills one network with the town's records and a market listing, then searches the combined feed
 * for words and checks which apps the matching lines come from.
 */
import '../../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { listOf, record } from '#common/shape.ts'
import { FeedPost } from '#people/feed/feed.ts'
import { communityClient } from '#people/reader/community.ts'
import { fillTheSquare } from '../../../../life/town.ts'
import { neighbourKey, writeRecord } from '../../../../neighbours.ts'
import { type Network, openNetwork } from '../../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  await fillTheSquare(network)
  const listing = { p: 'morvik-listing', kind: 'good', title: 'Honey', body: 'One jar', price: 900, currency: 'USD' }
  await writeRecord(network, neighbourKey('Emil'), listing)
})
afterAll(() => network.close())

test.each([
  ['honey', ['declare', 'market', 'predict']],
  ['bees', ['classifieds']],
  ['pier', ['predict', 'vote']],
  ['#913', ['varnok']],
])('the feed of all apps has posts with "%s" from %j', async (word, apps) => {
  // Only `all` for both board and app brings in the lines from apps without posts. The limit is
  // raised from the default 100 so that older lines are not cut off.
  const { posts } = await communityClient({}).readerGet(
    '/feed?board=all&app=all&limit=200',
    record({ posts: listOf(FeedPost) }),
  )
  // Bodies are lowercased here, so the words in the table must be lowercase, and the app names
  // sorted.
  const found = posts.filter(({ body }) => body.toLowerCase().includes(word))
  expect([...new Set(found.map(({ app }) => app))].sort()).toEqual(apps)
})
