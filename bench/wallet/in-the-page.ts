// A wallet file of 2,000 pieces, the most it keeps, and 5,000 coins, opened and saved by the built app in Chromium.
import type { Browser, Page } from 'playwright-core'
import { seal } from '#facade/vault/sealing/seal.ts'
import { trimSnapshot } from '#facade/vault/trim.ts'
import type { Network } from '../../network/open.ts'
import { calmest, type Figure } from '../measure.ts'
import { heldWhile } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { largeWallet } from './large-wallet.ts'

const PASSWORD = 'correct horse battery'
const PIECES = 2_000

async function sealedWallet(): Promise<string> {
  const wallet = await largeWallet(PIECES)
  wallet.snapshot()
  const file = await seal(trimSnapshot(wallet.export()), PASSWORD)
  wallet.close()
  return JSON.stringify(file)
}

/** Milliseconds from the password to the open wallet, or to its refusal, on a page that was just loaded. */
async function unlocking(page: Page, password: string): Promise<number> {
  await page.reload()
  await page.getByLabel('Password', { exact: true }).waitFor()
  return page.evaluate(async (typed) => {
    const began = performance.now()
    await window.quenrix.vault.unlock(typed).catch(() => {})
    return performance.now() - began
  }, password)
}

/** The longest time for which a save keeps the page from drawing. */
const saving = (page: Page): Promise<number> =>
  heldWhile(page, () => page.evaluate(() => window.quenrix.wallet.saveSites([])))

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const page = await browser.newPage()
  await page.goto(network.app)
  await page.getByLabel('Password', { exact: true }).first().waitFor()
  await page.evaluate((text) => window.quenrix.vault.importFile(text), await sealedWallet())
  const key = await calmest(() => unlocking(page, 'not the password'))
  const open = await calmest(() => unlocking(page, PASSWORD))
  const held = await calmest(() => saving(page))
  return [
    { what: 'opens after its key is made in', value: Math.max(0, open - key), atMost: 150, unit: 'ms' },
    { what: 'a save holds the page', value: held, atMost: 50, unit: 'ms' },
  ]
}

export const openingAndSaving = {
  name: 'opening and saving a large wallet in the page',
  measure: () => withAppOpen(measureIn),
}
