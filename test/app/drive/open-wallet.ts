// Makes somebody with their own phone and an open wallet in a second, for tests that are about what comes after that.
import type { BrowserContextOptions, Page } from 'playwright-core'
import { formatBsv } from '#common/texts/money.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { seal } from '#facade/vault/sealing/seal.ts'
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

/**
 * `how` changes the phone, whose screen is 412 x 915; `known` is the phrase of a wallet that exists already; `of` is
 * another browser than the usual one.
 */
export async function openWallet(how: BrowserContextOptions = {}, known?: string, of = browser): Promise<Owner> {
  const { text, phrase } = await walletFile(known)
  const context = await of.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce', ...how })
  const page = await context.newPage()
  // Any page at that address can write the file, and this one does not start the app.
  await page.goto(`${network.app}hosts.json`)
  await writeFiles(page, { 'vault.json': text })
  await page.goto(network.app)
  await unlock(page, PASSWORD)
  return { page, phrase }
}

/** Pays coins of these amounts, in satoshis, to a wallet that has none, and waits until it shows them. */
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

/**
 * Lets the miners take the page's next payment without telling the page, as if the app ended in the middle of it.
 * Resolves once they have it.
 */
export function minersTake(page: Page): Promise<void> {
  return new Promise((resolve) => {
    void page.route(/\/arc\//, async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      resolve()
    })
  })
}
