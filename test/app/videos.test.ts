// A video is put on chain, paid for once, and watched by others.
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { follow, openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * Relative to the working directory, so the tests have to be started at the root of the project.
 */
const CLIP = 'network/life/clips/kelp.webm'

test('a video is paid for once, even if it cannot be announced at first, and then others can watch and comment', async () => {
  const ann = (await openWallet()).page
  await fund(ann, 100_000_000)
  const site = await openApp(ann, 'Tazzlevid')
  await follow(ann, 'Upload')
  const buffer = await readFile(CLIP)
  await site.locator('input[type=file]').setInputFiles({ name: 'kelp.webm', mimeType: 'video/webm', buffer })
  await site.getByText(/you pay about 28,\d{3} sats/).waitFor()
  // Set only once the price is shown, and for both readers, so that neither can take the
  // announcement while the payment itself still reaches the chain.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/sponsor/' })
  await follow(ann, { Title: 'Kelp, close by' }, 'Upload')
  await site.getByText(/^It is on chain and yours, but it could not be announced/).waitFor()
  // The faults must be lifted before "Show everybody", which tries the announcement again.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await follow(ann, 'All videos', /^Yours/, /Kelp, close by/, 'Show everybody')
  await site.getByText('Everybody can watch it in a moment.').waitFor()
  // Only a transaction that carries the clip is longer than the clip itself. A second one would
  // mean that the retry had paid for the upload again.
  expect([...network.main.transactions()].filter(({ raw }) => raw.length > buffer.length)).toHaveLength(1)

  const bob = (await openWallet()).page
  await openApp(bob, 'Tazzlevid')
  await follow(bob, /Kelp, close by/)
  // A time above 0 shows that the video really plays, not just that its element is there.
  await expect
    .poll(() => bob.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0)
  // Jumping to the end must bring the clock past 11 seconds, so the late part of the clip has to
  // be reachable too.
  await bob.getByLabel('Where in the video').press('End')
  await expect
    .poll(() => bob.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(11)
  await follow(bob, { 'Say something': 'Where is that?' }, 'Post')
  await bob.getByRole('heading', { name: '1 comment' }).waitFor()
  await Promise.all([ann, bob].map((page) => page.context().close()))
})
