// A plot is founded in one browser, sold, and bought in another, at the price that is shown.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { deedsOf } from '../../network/services/reader/land.ts'
import { createWallet, openApp } from './drive/app-driver.ts'
import { fund } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

/**
 * Takes one plot through its whole trade between two wallets, each in a browser context of its
 * own, on one shared test network. Ann founds the plot and lists it, and only then does Bob look
 * for it, because his steps need her listing. A block is mined after each of these dealings. The
 * owner is checked against the deeds read from the network, and the price against what has left
 * Bob's wallet.
 */
const FUNDS = 10_000_000

async function settler(): Promise<{ page: Page; address: string }> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  await fund(page, FUNDS / 2, FUNDS / 2)
  return { page, address }
}

/**
 * The exact name keeps "Buy" from also matching "Buy the Seat". Playwright refuses to click when
 * several buttons match, so the first one is taken.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()

test('a deed goes from one wallet to another at the price shown', async () => {
  const [ann, bob] = await Promise.all([settler(), settler()])
  await openApp(ann.page, 'Velmora')
  await press(ann.page, 'Got it')
  await press(ann.page, 'Genesis')
  await ann.page.getByText('3,000 sats').waitFor()
  await press(ann.page, 'Buy the Seat')
  await ann.page.getByText('The deed is yours.').waitFor()
  expect(deedsOf(network).get('0.0')?.founder).toBe(ann.address)
  network.main.mine()

  await press(ann.page, 'OK')
  await press(ann.page, 'Sell')
  await ann.page.getByLabel('Price for plot 0.0 in sats').fill('250000')
  await press(ann.page, 'List it')
  await ann.page.getByText('Plot 0.0 is for sale for 250,000 sats.').waitFor()
  network.main.mine()

  await openApp(bob.page, 'Velmora')
  await press(bob.page, 'Got it')
  await press(bob.page, 'For sale (1)')
  await press(bob.page, 'Buy')
  // The price is part of the dialog's name, so Bob can only agree if he is asked for the sum that
  // Ann set.
  const question = bob.page.getByRole('dialog', { name: 'Buy plot 0.0 for 250,000 sats?' })
  await question.getByRole('button', { name: 'Buy' }).click()
  await bob.page.getByText('Plot 0.0 is yours.').waitFor()
  network.main.mine()

  // The founder field names whoever holds the deed now, so it changes with the sale.
  expect(deedsOf(network).get('0.0')?.founder).toBe(bob.address)
  // This is what Bob still has, so the difference from FUNDS is what he paid.
  const spent = await bob.page.evaluate(async () => (await window.quenrix.wallet.state()).spendableSatoshis)
  expect(FUNDS - spent).toBeGreaterThanOrEqual(250_000)
  // The fees have to stay below 2,000 satoshis, so a total of 250,400 passes and 252,000 does not.
  expect(FUNDS - spent).toBeLessThan(252_000)
  // The buyer can sell what they bought.
  await press(bob.page, 'Close')
  await press(bob.page, 'My plots (1)')
  await press(bob.page, 'All 1')
  await press(bob.page, 'List 1 for sale')
  await bob.page.getByRole('dialog', { name: 'List 1 for sale' }).waitFor()
})
