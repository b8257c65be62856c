/*
 * Checks how files become inscribed media: content types, fees, size limits and labels, then the
 * whole way through `inscribeMedia` to the list that `mediaHeld` returns. A fake facade stands in
 * for the wallet, so the tests read the bytes and labels it was handed and choose the outpoints it
 * answers with. The tests share the module-level `madePieces`, which is why it is emptied before
 * each one. The import above the others is evaluated first, so it has to stay on top.
 */
import '../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { samplePiece, sampleState } from '../../../test/samples.ts'
import { inscribeMedia } from './inscribe-media.ts'
import { inscriptionKindOf, isMediaFile, mediaContentType } from './kinds.ts'
import { madePieces } from './made.ts'
import { localMediaItem, mediaHeld } from './media-items.ts'
import { checkSize, libraryInscriptionMap, mediaInscriptionFee } from './put-on-chain.ts'

const file = (name: string, type = '', bytes = 4) => new File([new Uint8Array(bytes)], name, { type })
/**
 * The form used for keys, with `_`. The fake wallets answer with `.` instead, so the tests also
 * cover the change from one to the other.
 */
const outpoint = (digit: string) => `${digit.repeat(64)}_0`

beforeEach(() => madePieces.drop(() => true))

// An empty or generic type gives way to the file's extension. The last row shows that a specific
// type is kept, while the extension alone still makes the file media.
test.each([
  ['song.MP3', '', 'audio/mpeg', true],
  ['clip.webm', '', 'video/webm', true],
  ['clip.weba', '', 'audio/webm', true],
  ['a.flac', 'application/octet-stream', 'audio/flac', true],
  ['notes.txt', '', 'application/octet-stream', false],
  ['.mp3', 'text/plain', 'text/plain', true],
])('%s of type "%s" is %s', (name, type, contentType, isMedia) => {
  expect(mediaContentType({ name, type })).toBe(contentType)
  expect(isMediaFile({ name, type })).toBe(isMedia)
})

test('an inscribed file has a known fee, a size limit and the right labels', () => {
  // 450 bytes are added to the file and the rate is at least 100, so an empty file costs 450 × 100
  // / 1000 + 1 = 46, although 50 was asked.
  expect([mediaInscriptionFee(0, 50), mediaInscriptionFee(1_048_576, 50)]).toEqual([46, 104_904])
  expect(() => checkSize({ size: 99_000_000 })).not.toThrow()
  expect(() => checkSize({ size: 99_000_001 })).toThrow('That file is 99.0 MB; one inscription holds up to 99 MB.')
  const said = { name: 'Rain', tags: 'a,b', scope: 'public', size: 4, artist: '  ', album: 'x'.repeat(200) } as const
  // Comparing entries also fixes the order of the labels. The blank artist is left out, and the
  // album is cut from 200 to 120 characters.
  expect(Object.entries(libraryInscriptionMap('audio', said))).toEqual([
    ['subType', 'collectionItem'],
    ...[...Object.entries({ app: 'quenrix', type: 'ord', name: 'Rain', tags: 'a,b', scope: 'public', size: '4' })],
    ...[
      ['album', 'x'.repeat(120)],
      ['p', 'quenrix-audio'],
    ],
    ...[
      ['collectionId', 'quenrix-music-v1'],
      ['collection', 'Quenrix Music'],
    ],
  ])
  expect(['image/png', 'text/html', 'text/plain'].map(inscriptionKindOf)).toEqual(['picture', 'page', 'file'])
})

test('a video that is put on chain does not say where it was taken', async () => {
  const facade = fakeFacade({
    wallet: { inscribe: { txid: 'd'.repeat(64), outpoint: outpoint('d').replace('_', '.'), rawTx: '' } },
  })
  /** The parts of a video: its kind, the pictures, and what the phone says of them. */
  const video = (place: string, numbers: string) =>
    `\0\0\0\x10ftypqt  \0\0\0\0\0\0\0\x10mdat12.5/6.5\0\0\0\x43moov\0\0\0\x20udta${place}\0\0\0\x1aloci\0\0\0\0UD${numbers}!`
  const name = { name: 'cat.mov', type: 'video/quicktime' }
  // Both places are overwritten with text of equal length, 24 and 12 bytes, so the box sizes
  // written in the video stay true. The similar numbers in `mdat` must survive.
  const taken = new File([video('+59.3293+018.0686+12.3/ ', 'north & east')], name.name, name)
  await inscribeMedia(taken, { scope: 'public' })
  expect(facade.argsOf('wallet.inscribe')[0]).toMatchObject([
    { bytesBase64: btoa(video('+00.0000+000.0000+00.0/ ', '\0'.repeat(12))) },
  ])
})

test('songs that were just made come first, the oldest at the top, until the wallet lists them', async () => {
  const made = [outpoint('a'), outpoint('b')]
  const facade = fakeFacade({
    wallet: { inscribe: () => ({ txid: 'a'.repeat(64), outpoint: made.shift()?.replace('_', '.') ?? '', rawTx: '' }) },
  })
  const steps = vi.fn()
  await expect(inscribeMedia(file('a.png', 'image/png'), { scope: 'public' })).rejects.toThrow('through the Library')
  // Gets the first outpoint, which shows that the refused picture never reached the wallet.
  const first = await inscribeMedia(file('one.mp3'), { scope: 'private', tags: [' #Rain', ''] }, steps)
  await inscribeMedia(file('.mp3'), { scope: 'public', artist: 'okta' })
  expect(first).toMatchObject({
    key: outpoint('a'),
    name: 'one',
    kind: 'audio',
    private: true,
    size: 4,
    tags: ['rain'],
  })
  expect(first.urls[0]).toMatch(/^blob:/)
  expect(steps.mock.calls).toEqual([['Reading the file…'], ['Signing and sending 0.0 MB to the network…']])
  expect(facade.argsOf('wallet.inscribe')[0]).toMatchObject([{ bytesBase64: 'AAAAAA==', contentType: 'audio/mpeg' }])

  const song = samplePiece({
    txid: 'b'.repeat(64),
    contentType: 'audio/mpeg',
    name: 'Rain',
    map: { image: outpoint('C') },
  })
  const picture = samplePiece()
  const names = (...ordinals: (typeof song)[]) => mediaHeld({ ...sampleState(), ordinals }).map(({ name }) => name)
  expect(names(picture)).toEqual(['one', 'untitled'])
  // The listed song replaces the made piece with its key, and appears once though it is listed
  // twice.
  expect(names(picture, song, song)).toEqual(['one', 'Rain'])
  const [, held] = mediaHeld({ ...sampleState(), ordinals: [song] })
  expect(held?.cover?.[0]).toMatch(/\/api\/content\/(c{64})_0$/)
  // Two pieces are still remembered here, yet without a wallet state nothing is listed.
  expect(mediaHeld(null)).toEqual([])
})

test('a file of this device gets a new key each time it is opened', () => {
  const song = file('song.mp3')
  // Both items come from one `File`, so the key can't depend on the file alone.
  expect([localMediaItem(song), localMediaItem(song)].map(({ key }) => key)).toEqual([
    'file:1:song.mp3',
    'file:2:song.mp3',
  ])
})
