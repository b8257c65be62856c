/*
 * Checks featured apps, app listings and small apps through the calls that pages use, against one
 * network opened for all the tests. Each test picks a caller with `be`, which swaps the wallet,
 * and then compares what the services answer. Records stay on that network from one test to the
 * next, so each expected list counts on what was written before it.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { utf8 } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import { listOf, record, text } from '#common/shape.ts'
import { communityClient } from '#people/reader/community.ts'
import { readPublishedTods } from '#people/sites/tod-registry.ts'
import { askReader } from '#reader/answer.ts'
import { checkFeaturer, setFeaturedApps } from '#ui/icons/featured-apps.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { inscribe } from '../../../assets.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

/**
 * The wallet stays in place until the next call, so everything after it is signed as this person.
 */
const be = (name: string) => {
  const one = person(name)
  fakeFacade({ wallet: { ...walletOf(network, one), identityAddress: { pub: one.pub, address: one.address } } })
  return one
}

test('only founders can pick the featured apps, and an empty pick brings back the first list', async () => {
  const apps = [{ id: 'mail', note: 'write to somebody' }]
  be('a stranger')
  expect(await checkFeaturer()).toBe(false)
  await expect(setFeaturedApps(apps)).rejects.toThrow('Only the founders may do that.')

  network.numbers.set(be('a founder').address, [1])
  expect(await checkFeaturer()).toBe(true)
  expect(await setFeaturedApps(apps)).toEqual({ apps, isDefault: false })
  // An empty array passes the route's check and leaves `desk.featured` empty, which is what makes
  // `featured` answer with the defaults.
  expect(await setFeaturedApps([])).toMatchObject({ isDefault: true, apps: { length: 7 } })
})

test('the listing of an app can only be replaced by its own author', async () => {
  const names = async () => {
    const { apps } = await askReader('/api/apps', record({ apps: listOf(record({ name: text })) }))
    return apps.map(({ name }) => name)
  }
  const client = communityClient({})
  const list = (fields: object) =>
    client.postSponsored('post', { p: 'morvik-app', url: 'https://a.example', kind: 'app', ...fields })
  // Ann has to list before the first call of `names`, because `/api/apps` fills an empty list with
  // sample apps.
  be('ann')
  const txid = await list({ name: 'Rowing' })
  be('bob')
  await list({ name: 'Mine now', replaces: txid })
  // Bob's record names Ann's txid, but a replacement counts only when both authors match, so both
  // listings stay.
  expect(await names()).toEqual(['Rowing', 'Mine now'])
  be('ann')
  await list({ name: 'Sailing', replaces: txid })
  expect(await names()).toEqual(['Mine now', 'Sailing'])
})

test('a new version of a small app comes first, and replaces the old one', async () => {
  const { address } = person('ann')
  // Tea is published on both sides of Dice, so the expected order shows that a new version moves
  // its app to the front instead of keeping the old place.
  for (const [name, title] of [
    ['tea', 'Tea'],
    ['dice', 'Dice'],
    ['tea', 'More tea'],
  ])
    inscribe(network.main, address, {
      contentType: 'text/html',
      body: utf8('<p>'),
      map: { collectionId: NETWORK_COLLECTIONS.tods.id, type: 'tod', name, title },
    })
  expect((await readPublishedTods()).map(({ title }) => title)).toEqual(['More tea', 'Dice'])
})
