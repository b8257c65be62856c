// Somebody with a phone of their own and an open wallet, in a second: for every test that is about what comes after.
import type { BrowserContextOptions, Page } from 'playwright-core'
import { formatBsv } from '#common/texts/money.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { seal } from '#facade/vault/seal.ts'
import { receiveAddress, unlock } from './app-driver.ts'
import { writeFiles } from './device-files.ts'
import { browser, network } from './stage.ts'

export const PASSWORD = 'correct horse battery'

interface Owner {
  /** `page.context()` is the phone: close it at the end. */
  page: Page
  phrase: string
}

/** A wallet file that PASSWORD opens; without a phrase it is a new wallet. */
export async function walletFile(phrase?: string): Promise<{ text: string; phrase: string }> {
  const engine = new MasterWallet(null)
  const { recoveryPhrase } = await engine.createNativeWallet('Quenrix', phrase)
  return { text: JSON.stringify(await seal(engine.export(), PASSWORD)), phrase: recoveryPhrase }
}

/** `how` changes the phone, which is 412 x 915; `of` is a browser of its own. */
export async function openWallet(how: BrowserContextOptions = {}, known?: string, of = browser): Promise<Owner> {
  const { text, phrase } = await walletFile(known)
  const context = await of.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce', ...how })
  const page = await context.newPage()
  // Any page of that address will do, and this one starts no app.
  await page.goto(`${network.app}hosts.json`)
  await writeFiles(page, { 'vault.json': text })
  await page.goto(network.app)
  await unlock(page, PASSWORD)
  return { page, phrase }
}

/** Pays coins of so many satoshis to a wallet that has none, until it shows them. */
export async function fund(page: Page, ...coins: readonly number[]): Promise<void> {
  for (const satoshis of coins) network.main.pay(await receiveAddress(page), satoshis)
  network.main.mine()
  await page.getByRole('button', { name: 'Resync' }).click()
  const total = coins.reduce((sum, satoshis) => sum + satoshis)
  await page
    .getByRole('region', { name: 'Balance' })
    .getByText(`${formatBsv(total)} BSV`)
    .waitFor()
}

/** Waits until the miners have the next payment of a page that never hears of it: for an app that ends in the middle of one. */
export function minersTake(page: Page): Promise<void> {
  return new Promise((resolve) => {
    void page.route(/\/arc\//, async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      resolve()
    })
  })
}
