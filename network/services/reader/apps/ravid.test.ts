/*
 * Checks the city's reader against a network opened in this process: first the activity of the
 * apps, then the records written since a given point, and last the ads of the house.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { createOasisReader } from '../../../../src/apps/ravid/data/reader.ts'
import { storeFile } from '../../../assets.ts'
import { passersBy } from '../../../life/passers-by.ts'
import { neighbourKey, writeRecord } from '../../../neighbours.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

test('the city is told what is written, how busy the apps are, and which ads the house shows', async () => {
  const post = (app: string) => writeRecord(network, neighbourKey('Oda'), { p: 'morvik-post', app, b: 'Hello' })
  await post('hexrel')
  await post('music')
  // This number is set directly on the desk and needs no records. It should appear beside the
  // counts that come from the posts.
  network.apps.ravid.outsideApps.set(ZORTA_APP_ID, 7)
  const city = createOasisReader()
  // Posts made with 'music' are reported under 'player'.
  expect(await city.busy()).toEqual({ hexrel: 1, player: 1, [ZORTA_APP_ID]: 7 })

  // Marks the place after the two posts above, so the second read returns only what the passers-by
  // write.
  const { latest } = await city.records()
  const life = passersBy(network)
  // Each turn writes one record, and the kinds come in the fixed order expected below.
  for (let happened = 0; happened < 5; happened++) await life.next()
  const { records } = await city.records(latest)
  expect(records.map(({ tag }) => tag)).toEqual([
    'morvik-post',
    'morvik-reaction',
    'morvik-post',
    'morvik-reaction',
    'morvik-blast',
  ])

  const file = storeFile(network.main, 'image/png', 'png')
  network.apps.ravid.houseAds.push({ id: 'one', image: `/api/b/${file}`, alt: 'Walk' })
  const [ad] = await city.ads()
  // The reader puts 'house:' before the ad's id. The image must allow any origin, so that a page
  // from elsewhere can read it.
  expect([ad?.key, (await fetch(String(ad?.image))).headers.get('access-control-allow-origin')]).toEqual([
    'house:one',
    '*',
  ])
})
