// The phone ends the app at the worst moments, and its user opens it again.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { chromium, type Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { findChromium } from '../../scripts/chromium.mjs'
import {
  balance,
  chooseFirstPassword,
  createWallet,
  follow,
  openApp,
  startSending,
  unlock,
  unlockNew,
} from './drive/app-driver.ts'
import { storedIn } from './drive/device-files.ts'
import { fund, minersTake, openWallet } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

/**
 * Ends the wallet app by closing its page, reloading it or killing the whole browser, then opens
 * it on the same stored data and checks what is left. The first test carries its data over in one
 * browser context, and the last one in a folder on disk that two browser processes use in turn. In
 * both payment tests, the wait for the miners starts before the sending and ends before the app is
 * cut off. What the friend got is read from the test network and not from the app, so a second
 * payment would show up as a larger sum.
 */
const PASSWORD = 'correct horse battery'
const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'

test('a new recovery phrase is shown until it is written down, and a payment cut short is made only once', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  // Each call opens a new page in the same context, so what the app has stored outlives the page
  // that was closed.
  const open = async (): Promise<Page> => {
    const page = await context.newPage()
    await page.goto(network.app)
    return page
  }
  let page = await open()
  await chooseFirstPassword(page, PASSWORD)
  const words = page.getByRole('dialog', { name: 'Your recovery phrase' }).getByRole('listitem')
  // Reading all the texts does not wait for anything, so the first word has to be there before.
  await words.first().waitFor()
  const shown = (await words.allInnerTexts()).join(' ')
  // The page closes before the user has confirmed that the words are written down, so the next one
  // has to show the same words again.
  await page.close()

  page = await open()
  expect(await unlockNew(page, PASSWORD)).toBe(shown)
  await fund(page, 300_000, 400_000)

  // This starts to wait before the payment is sent, so that the moment cannot pass unnoticed.
  const taken = minersTake(page)
  await startSending(page, FRIEND, '0.001')
  await taken
  await page.close()
  // 0.001 BSV is 100,000 satoshis.
  expect(paidTo(network, FRIEND)).toBe(100_000)
  network.main.mine()

  page = await open()
  await unlock(page, PASSWORD)
  // Of 700,000 satoshis, 100,000 went to the friend, and the fee takes the rest just below
  // 600,000. That is why the balance begins with 0.0059 and not with 0.006.
  await expect.poll(() => balance(page)).toMatch(/^0\.0059/)
  await page.getByText('Quenrix closed while a payment of 0.001 BSV was being sent.').waitFor()
  // If it is sent again, it is the same payment, and the app says so.
  await startSending(page, FRIEND, '0.001')
  await page.getByRole('heading', { name: /^It already went out at / }).waitFor()
  // The sum has not changed since the first attempt. A second payment would have made it 200,000.
  expect(paidTo(network, FRIEND)).toBe(100_000)
  await context.close()
})

test('half a letter is there again after the phone has ended the app, and nobody can read it before the unlock', async () => {
  const { page } = await openWallet()
  const TEXT = 'Dear Bob, the harbour is frozen'
  await openApp(page, 'Mail')
  await follow(page, 'Write', { Letter: TEXT })
  const draftsOnDisk = () =>
    page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          const opening = indexedDB.open('quenrix.drafts')
          opening.onsuccess = () => {
            const counting = opening.result.transaction('sealed').objectStore('sealed').count()
            counting.onsuccess = () => resolve(counting.result)
            // Closing waits for transactions that are still running, so the count above still
            // arrives.
            opening.result.close()
          }
        }),
    )
  // The draft reaches the disk some time after the typing. Without this wait, the reload could
  // come first and there would be nothing to find.
  await expect.poll(draftsOnDisk).toBe(1)
  await page.reload()
  // This has to be read between the reload and the unlock, while the app has not been given the
  // password again.
  expect((await storedIn(page)).join()).not.toContain(TEXT)
  await unlock(page, PASSWORD)
  await openApp(page, 'Mail')
  await follow(page, 'Write')
  expect(await page.getByLabel('Letter', { exact: true }).inputValue()).toBe(TEXT)
  await page.context().close()
})

/** A browser that keeps its pages' data in the folder, and can die like one that crashes. */
async function browserIn(folder: string) {
  // The test starts this process itself, so that it can kill it outright and start another one on
  // the same folder. Port 0 lets the system pick a free port, which is why the address has to be
  // read from the error output below.
  const browser = spawn(findChromium(), [
    '--headless',
    '--no-sandbox',
    '--no-first-run',
    '--remote-debugging-port=0',
    `--user-data-dir=${folder}`,
  ])
  // This is set up right after the start, so that the browser does not outlive a test that fails
  // halfway. Killing a process that is already dead does no harm.
  onTestFinished(() => void browser.kill('SIGKILL'))
  let address = ''
  for await (const line of createInterface(browser.stderr)) {
    address = /^DevTools listening on (.+)/.exec(line)?.[1] ?? ''
    if (address) break
  }
  // The first context is the browser's own, which keeps its data in the folder. A newly made
  // context would keep it only in memory.
  const [context] = (await chromium.connectOverCDP(address)).contexts()
  const page = await context?.newPage()
  if (!page) throw new Error('The browser opened no page.')
  await page.goto(network.app)
  const die = async () => {
    // Listen before the kill, or the exit could be missed. The next browser can take over the
    // folder only once this one has let go of it.
    const dead = once(browser, 'exit')
    browser.kill('SIGKILL')
    await dead
  }
  return { page, die }
}

test('a payment is made only once, even if the whole browser dies in the middle of it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'quenrix-dies-'))
  // Vitest runs these hooks in reverse order, so the browsers are killed before their folder is
  // removed. The retries help while a dying process still holds files there.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))
  const first = await browserIn(folder)
  await createWallet(first.page, PASSWORD)
  await fund(first.page, 300_000, 400_000)
  // This is not the friend from above, who already has 100,000 satoshis on the same network from
  // the first test.
  const friend = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
  const taken = minersTake(first.page)
  await startSending(first.page, friend, '0.001')
  await taken
  await first.die()
  expect(paidTo(network, friend)).toBe(100_000)

  const next = await browserIn(folder)
  await unlock(next.page, PASSWORD)
  await next.page.getByText('Quenrix closed while a payment of 0.001 BSV was being sent.').waitFor()
  await startSending(next.page, friend, '0.001')
  await next.page.getByRole('heading', { name: /^It already went out at / }).waitFor()
  expect(paidTo(network, friend)).toBe(100_000)
  await next.die()
})
