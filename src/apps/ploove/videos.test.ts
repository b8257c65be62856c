// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { FeedPost } from '#people/feed/feed.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, samplePiece, sampleState } from '../../../test/samples.ts'
import { isUntold, putUp, tellOf, videoOf, videosHeld } from './videos.ts'

const TXID = 'ab'.repeat(32)
/**
 * Sends the post through `readAs` first, as untyped data. A post that does not fit the shape gives
 * an empty list, just like one without a video.
 */
const told = (image: string | null, body = 'Kelp\n\nclose by') => {
  const post = readAs(FeedPost, { txid: 'c'.repeat(64), body, image })
  return post ? videoOf(post) : []
}

// The second case shows that capitals and a dot are brought into the one form used as a key. The
// fourth starts like an outpoint but has a path behind it, which the pattern refuses because it
// must match to the end.
test.each([
  [`${TXID}_0`, [`${TXID}_0`]],
  [`${TXID.toUpperCase()}.3`, [`${TXID}_3`]],
  // This address is refused: everybody who opened the list would contact that server.
  ['https://evil.example/clip.mp4', []],
  [`${TXID}_0/../../x`, []],
  [null, []],
])('finds the video of a post that shows %s', (image, origins) =>
  expect(told(image).map(({ origin }) => origin)).toEqual(origins),
)

test('videos in the wallet carry the title that was announced for them, if any, and songs are left out', () => {
  setHosts({ reader: 'https://reader.example' })
  const piece = (vout: number, contentType: string) =>
    samplePiece({
      outpoint: `${'d'.repeat(64)}_${vout}`,
      origin: `${TXID}_${vout}`,
      contentType,
      size: 9,
      name: `File ${vout}`,
      map: null,
    })
  // Only output 0 is in the feed, so it takes the title "Kelp". Output 1 keeps its name from the
  // wallet and counts as untold, and output 2 drops out as audio.
  const ordinals = [piece(0, 'video/webm'), piece(1, 'video/mp4'), piece(2, 'audio/mpeg')]
  const held = videosHeld(sampleState({ ordinals }), told(`${TXID}_0`))
  expect(held.map((video) => [video.title, video.size, isUntold(video)])).toEqual([
    ['Kelp', 9, false],
    ['File 1', 9, true],
  ])
})

// The first try inscribes and then fails at the announcement; the second must reuse that
// inscription and only announce it.
test('a video whose announcement failed is paid for only once, even if it is put up again', async () => {
  let isDown = true
  const putBack = answerRequests(async () =>
    isDown ? Response.json({ error: 'Too busy.' }, { status: 503 }) : Response.json({ txid: TXID }),
  )
  // Inscribing always succeeds here, so the failure can only come from the request.
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      state: sampleState(),
      signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }),
      inscribe: { txid: TXID, outpoint: `${TXID}_0`, rawTx: '' },
    },
  })
  const upload = { file: new File(['film'], 'kelp.webm', { type: 'video/webm' }), title: 'Kelp', about: '' }
  await expect(putUp(upload, () => {})).rejects.toThrow('It is on chain and yours')
  isDown = false
  // The spread keeps the same `File` object while the text differs, so the earlier inscription is
  // found by its file and not by what is written about it.
  await putUp({ ...upload, about: 'close by' }, () => {})
  expect(facade.argsOf('wallet.inscribe')).toHaveLength(1)
  putBack()
})

// Both calls start before either has finished, so the set of announced origins is still empty for
// this video. What joins them is the origin, which they share despite their different titles.
test('a video is announced once, even if its title is changed while that is under way', async () => {
  const posted = vi.fn()
  const putBack = answerRequests(async (_, init) => {
    // Counts only what is posted, so that other requests don't affect the result.
    if (init?.method === 'POST') posted()
    return Response.json({ txid: TXID })
  })
  fakeFacade({
    wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }) },
  })
  // The origin must be one that no earlier test has announced: the set of announced origins lives
  // as long as the module, and a known origin would post nothing.
  const video = { origin: `${'e'.repeat(64)}_0`, title: 'Kelp', about: 'close by' }
  await Promise.all([tellOf(video), tellOf({ ...video, title: 'kelp.webm', about: '' })])
  expect(posted).toHaveBeenCalledOnce()
  putBack()
})
