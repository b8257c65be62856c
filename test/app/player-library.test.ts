// Music that goes on behind the wallet, and a large file on its way into the Library.
import { randomBytes } from 'node:crypto'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { follow, lock, openApp, send } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/** What the page's one media element does. */
const music = (page: Page) =>
  page.locator('video').evaluateAll(([media]) => {
    // With no media element on the page, the defaults report a paused player without a source. The
    // check after the lock therefore also holds if the element has been removed.
    const { paused = true, currentTime = 0, src = '' } = (media ?? {}) as Partial<HTMLVideoElement>
    return { paused, currentTime, src }
  })

test('a song plays on while a payment is sent, and stops at the lock', async () => {
  const { page } = await openWallet()
  await fund(page, 200_000_000)
  const player = await openApp(page, 'Player')
  await player.getByRole('button', { name: /^Genesis/ }).click()
  // The first reading is taken only after the song has really started; otherwise the later
  // comparison could begin at zero.
  await expect.poll(async () => (await music(page)).currentTime).toBeGreaterThan(0)
  const before = await music(page)
  await page.getByRole('navigation', { name: 'Wallet and apps' }).getByRole('button', { name: 'Wallet' }).click()
  await send(page, '1BoatSLRHtKNngkdXEeobR76b53LETtpyT', '0.5')
  const after = await music(page)
  // The same source and a later time together show that the song went on and was not loaded
  // afresh.
  expect(after).toMatchObject({ paused: false, src: before.src })
  expect(after.currentTime).toBeGreaterThan(before.currentTime)
  const strip = page.getByRole('region', { name: 'Now playing' }).filter({ visible: true })
  await strip.getByRole('button', { name: 'Pause' }).click()
  await expect.poll(async () => (await music(page)).paused).toBe(true)
  await strip.getByRole('button', { name: 'Play' }).click()
  await expect.poll(async () => (await music(page)).paused).toBe(false)
  await lock(page)
  // Read once, without polling: the music has to be silent by the time the lock is done.
  expect(await music(page)).toMatchObject({ paused: true, src: '' })
  await page.context().close()
})

test('a file of 20 MB goes on chain once, although the first answer is lost, and reads back byte for byte', async () => {
  const { page } = await openWallet()
  await fund(page, 200_000_000)
  const library = await openApp(page, 'Library')
  const bytes = randomBytes(20_000_000)
  await follow(page, '+ Add')
  // The second choice has to replace this one. If the wrong file were kept, the comparison of
  // bytes at the end would fail.
  const wrong = { name: 'wrong.txt', mimeType: 'text/plain', buffer: Buffer.from('wrong') }
  await library.locator('input[type=file]').setInputFiles(wrong)
  await library
    .locator('input[type=file]')
    .setInputFiles({ name: 'tide.bin', mimeType: 'application/octet-stream', buffer: bytes })
  // The price is a tenth of a satoshi per byte: 20,000,000 bytes make 2,000,000 satoshis, and the
  // last two digits leave room for the rest of the transaction.
  await library.getByText(/^About 2,000,0\d\d sats/).waitFor()
  // Counts afresh at each call. Only a transaction that contains the whole file is longer than
  // 20,000,000.
  const paid = () => [...network.main.transactions()].filter(({ raw }) => raw.length > 20_000_000)
  // One miner takes the file, but nobody can say so.
  const silent = ['policy-arc', 'explorer', 'ordinals', 'junglebus', 'overlay', 'reader', 'fallback-reader']
  // The transaction is taken but the reply is lost. The delay keeps the sending message on screen
  // long enough to be seen; 20,000,000 bytes are 19.1 MB of 1,048,576 bytes each.
  network.fault('arc', { loseAnswer: true, delay: 1_500 })
  for (const name of silent) network.fault(name, { drop: true })
  await follow(page, 'Put it on chain')
  await library.getByText('Signing and sending 19.1 MB to the network…').waitFor()
  await library.getByText(/has gone up/).waitFor()
  await library.getByRole('alert').getByText('you only pay once').waitFor()
  expect(paid()).toHaveLength(1)
  for (const name of ['arc', ...silent]) network.fault(name, null)
  // With the services back, the same button is pressed again. The count below must stay at one, or
  // the user would have paid twice.
  await follow(page, 'Put it on chain')
  await library.getByText('tide is on chain and yours, in Files.').waitFor()
  expect(paid()).toHaveLength(1)
  // The file is read from the transaction's first output, number 0.
  const stored = await fetch(`${network.hosts.reader}/api/content/${paid()[0]?.txid}_0`)
  expect(Buffer.from(await stored.arrayBuffer()).equals(bytes)).toBe(true)
  await page.context().close()
})
