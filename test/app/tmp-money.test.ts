/*
 * Takes a new wallet at phone size through burning two junk pieces, leaving pictures in /tmp
 * before the burn, at the selection and after it. Money and pieces are put on the chain first and
 * mined, so that the app can find them. The steps build on each other, and a press that finds no
 * button ends the run unless its failure is caught.
 */
import { test } from 'vitest'
import { inscribeMany } from '../../network/assets.ts'
import { createWallet, receiveAddress, registerDomain } from './app-driver.ts'
import { browser, network } from './stage.ts'

test('trial', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const address = await receiveAddress(page)
  network.main.pay(address, 50_000_000)
  // Pieces b and c share a collectionId; the later "Burn 2" buttons appear only if exactly two
  // pieces are selected.
  inscribeMany(network.main, address, [
    { body: 'a', map: { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel: '119.0', collection: 'Grand Velmora' } },
    { body: 'b', map: { app: 'x', type: 'ord', name: 'Junk one', collectionId: 'junk' } },
    { body: 'c', map: { app: 'x', type: 'ord', name: 'Junk two', collectionId: 'junk' } },
  ])
  network.main.mine()
  await registerDomain(page, 'catpot.vyk')
  network.main.mine()
  await page.getByRole('button', { name: 'Resync' }).click().catch(() => {})
  await page.waitForTimeout(3_000)
  await page.getByText(/^Assets/).first().click()
  await page.getByText('Catpot', { exact: false }).first().waitFor({ timeout: 15_000 }).catch(() => {})
  await page.screenshot({ path: '/tmp/shot-1.png' })
  await page.getByRole('button', { name: 'Burn junk for satoshis' }).click()
  await page.getByRole('button', { name: /^Select all shown/ }).click()
  await page.waitForTimeout(1_000)
  await page.screenshot({ path: '/tmp/shot-2.png', fullPage: true })
  await page.getByRole('button', { name: /^Burn 2 permanently/ }).click()
  // Without `exact`, this name would also match "Burn 2 permanently".
  await page.getByRole('button', { name: 'Burn 2', exact: true }).click()
  await page.getByText(/^Burned/).waitFor({ timeout: 30_000 }).catch(() => {})
  await page.screenshot({ path: '/tmp/shot-3.png' })
}, 300_000)
