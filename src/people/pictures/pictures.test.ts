/*
 * Checks how references to pictures become URLs, which sizes are tried when a picture shrinks, and
 * how tags are split. Most of these tests call pure functions and compare plain values. The last
 * one opens a local network, points the shared `hosts` at it, pays for two inscriptions and reads
 * them back through the listing and a picture URL.
 */
import { expect, test } from 'vitest'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../network/open.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { listPictures, readTags } from './own-pictures.ts'
import { marketPictureUrl, pictureUrlOf, picUrl, postPictureUrl, quietPicture } from './references.ts'
import { sizesToTry } from './shrink.ts'

/**
 * 64 hex digits in mixed case, so the table also shows that the patterns ignore case and that the
 * URL keeps the case it was given.
 */
const ID = 'Ab'.repeat(32)
const file = (name: string) => `${hosts.reader}/api/b/${name}`
const piece = `${hosts.reader}/api/content/${ID}_3`

// Each line has a reference, and then the results of the four functions below.
test.each([
  ['', null, null, null, null],
  ['https://a.example/x.png', ...Array(4).fill('https://a.example/x.png')],
  ['http://a.example/x.png', null, ...Array(3).fill('http://a.example/x.png')],
  [`b://${ID}`, ...Array(4).fill(file(ID))],
  [`b://${ID}_1`, ...Array(4).fill(file(ID))],
  [ID, file(ID), null, file(ID), file(ID)],
  [`ord://${ID}.3`, piece, piece, piece, null],
  [`ORD://${ID}.3`, piece, null, null, null],
  [`${ID}_3`, ...Array(4).fill(piece)],
  ['b://../ads/go/1', null, null, null, null],
  [`${ID}_3/../../ads`, null, null, null, null],
  ['cat', null, null, null, null],
])('the reference %s leads to the right picture, or to none', (reference, person, chat, profile, market) => {
  // This order must match the columns of the table: person, chat, profile, market.
  const read = [picUrl, pictureUrlOf, postPictureUrl, marketPictureUrl].map((url) => url(reference))
  expect(read).toEqual([person, chat, profile, market])
})

test('a private message only loads pictures from the network, so that its sender learns nothing', () => {
  for (const kind of [file(ID), piece]) expect(quietPicture(kind)).toBe(kind)
  // The second address belongs to the reader, but could redirect to any other server.
  for (const kind of [
    'https://tracker.example/for-ann.png',
    `${hosts.reader}/api/ads/go/1`,
    `${hosts.reader}.example/api/b/${ID}`,
  ])
    expect(quietPicture(kind)).toBeNull()
})

// The longer side counts as at most twice the shorter one, here 800. The steps 800, 600, 440, 320,
// 240 and 160 are divided by 800, which scales the width of 1000 to the values below.
test('a picture is never drawn larger than it is', () => {
  expect(sizesToTry({ width: 1000, height: 400 }, 1600).map(({ width }) => width)).toEqual([
    1000, 750, 550, 400, 300, 200,
  ])
})

// The longer side counts as 2 × 1080 = 2160, so the scale is 1600 / 2160. That leaves a width of
// 800, where limiting the real height to 1600 would leave only 160.
test('a whole chat in one picture can still be read when the picture is made smaller', () => {
  expect(sizesToTry({ width: 1080, height: 10_800 }, 1600)[0]).toEqual({ width: 800, height: 8000 })
})

test('tags keep their order and repeats', () => {
  expect(readTags('#Cats, dogs  #cats')).toEqual(['cats', 'dogs', 'cats'])
})

test('the pictures of an address are listed, and can be loaded', async () => {
  const network = await openNetwork()
  // A copy, so that the old hosts can be put back once the test has used those of its own network.
  const before = { ...hosts }
  setHosts(network.hosts)
  const inscribe = (map: Record<string, string>) => ({
    script: fromHex(inscriptionScriptHex(IDENTITY.address, 'image/png', utf8('a picture'), map)),
    satoshis: 1,
  })
  const labels = { p: 'quenrix-image', name: 'Fox', tags: 'red, fox', scope: 'private' }
  // The first output has another `p` and must be filtered out, so the picture is the output with
  // index 1. It has no collection id, and is found by its kind alone.
  const { txid } = network.main.pay([inscribe({ p: 'other' }), inscribe(labels)])
  const outpoint = `${txid}_1`
  expect(await listPictures(IDENTITY.address)).toEqual([
    { outpoint, name: 'Fox', tags: ['red', 'fox'], scope: 'private' },
  ])
  // The outpoint from the list has to work as a reference without any change.
  const picture = await fetch(picUrl(outpoint) ?? '')
  expect([picture.headers.get('content-type'), await picture.text()]).toEqual(['image/png', 'a picture'])
  setHosts(before)
  await network.close()
})
