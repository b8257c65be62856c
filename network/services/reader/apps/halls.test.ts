/*
 * Plays a whole report through the halls on a network opened for the test: a post and a meme go on
 * the chain, both hang, the post is reported and comes down, and a ruling brings it back. The
 * steps share that network, so their order matters: the ruling needs the case that the report
 * creates.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { createHallsSource } from '../../../../src/apps/halls/exhibits/source.ts'
import { person } from '../../../../test/person.ts'
import { inscribe, storeFile } from '../../../assets.ts'
import { neighbourKey, writeRecord } from '../../../neighbours.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

test('pictures from the chain hang in the halls, and a reported one is hidden until a founder decides', async () => {
  const file = storeFile(network.main, 'image/png', 'png')
  await writeRecord(network, neighbourKey('Oda'), {
    p: 'morvik-post',
    app: 'hexrel',
    board: 'HELLO',
    b: 'Look',
    img: `b://${file}`,
  })
  const map = { app: 'morvik', type: 'ord', p: 'skorvy-library', name: 'Gull' }
  // The part before the underscore is what the catalog gives as this picture's id, as the later
  // check on the ids shows.
  const [meme = ''] = inscribe(network.main, person('ann').address, {
    contentType: 'image/png',
    map,
  }).split('_')
  const source = createHallsSource(() => {})
  const hung = await source.catalog()
  expect(hung.map(({ kind, text, from }) => [kind, text, from])).toEqual([
    ['picture', 'Look', 'Hexrel /HELLO/'],
    ['picture', 'Gull', 'the Skorvy Library'],
  ])
  const [post] = hung
  expect((await fetch(String(post?.imageUrls?.[0]))).headers.get('content-type')).toBe('image/png')
  if (post) expect(await source.report?.(post, 'Hateful')).toEqual({ ok: true })
  const ids = async () => (await createHallsSource(() => {}).catalog()).map(({ id }) => id)
  expect(await ids()).toEqual([meme])
  // One report makes one case. Its reason stays in the list, so the picture's return shows that a
  // ruling outweighs reports.
  const [ruled] = network.apps.halls.cases.values()
  if (ruled) ruled.ruling = 'up'
  expect((await ids()).length).toBe(2)
  expect((await source.janitor?.())?.length).toBe(5)
})
