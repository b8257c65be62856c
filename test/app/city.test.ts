// A city is founded with real sats, left, and found again on another device.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { openApp } from './app-driver.ts'
import { fund, openWallet } from './open-wallet.ts'
import { network } from './stage.ts'

/** Makes the page's user the holder of a plot. */
async function settle(page: Page, parcel: string): Promise<void> {
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  network.reader.free.add(address)
  const deed = await page.evaluate(
    (plot) =>
      window.quenrix.wallet.signRecord({ p: 'morvik-deed', parcels: [plot], t: Math.floor(Date.now() / 1_000) }),
    parcel,
  )
  network.main.pay([{ script: fromHex(recordScript(deed.p, deed)), satoshis: 0 }])
  network.main.mine()
}

const treasury = (page: Page) => page.getByTitle('Treasury')

test('a city is founded, saved, and opened on another device', async () => {
  const { page, phrase } = await openWallet()
  await fund(page, 1_000_000)
  await settle(page, '0.0')
  await openApp(page, 'Viv Evizu')
  await page.getByRole('button', { name: /Not started/ }).click()
  await page.getByLabel('Name', { exact: true }).fill('Harbor End')
  await page.getByRole('button', { name: 'Found Harbor End for 20,000 sats' }).click()
  await page.getByText('Harbor End is founded').waitFor()
  await treasury(page).getByText('$20,000').waitFor()
  await page.getByRole('button', { name: 'Pause' }).click()
  await page.getByRole('button', { name: 'Back to your cities' }).click()
  await page
    .getByText(/Harbor End is saved on chain\.|saved on chain · played/)
    .first()
    .waitFor()
  network.main.mine()

  const other = await openWallet({}, phrase)
  await openApp(other.page, 'Viv Evizu')
  await other.page.getByRole('button', { name: /Harbor End/ }).click()
  await treasury(other.page).getByText(/\$\d/).waitFor()
  expect(await other.page.getByRole('heading', { name: /Harbor End/ }).count()).toBe(1)
  await Promise.all([page, other.page].map((one) => one.context().close()))
})
