// A city is founded with real sats, left, and found again on another device.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './drive/app-driver.ts'
import { foundCity, settle } from './drive/city-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * A locator is looked up anew at each use, so this follows the amount as it changes in the
 * button's name.
 */
const treasury = (page: Page) => page.getByRole('button', { name: /^Funds / })

test('a city is founded, saved, and opened on another device', async () => {
  const { page, phrase } = await openWallet()
  await fund(page, 1_000_000)
  await settle(page, '0.0')
  await foundCity(page, 'Harbor End')
  await treasury(page).getByText('$20,000').waitFor()
  await page.getByRole('button', { name: 'Pause' }).click()
  await page.getByRole('button', { name: 'Back to your cities' }).click()
  // Either wording proves the save. Both can be on the screen at once, and waiting on two matches
  // would fail, so the first is enough.
  await page
    .getByText(/Harbor End is saved on chain\.|saved on chain · played/)
    .first()
    .waitFor()
  network.main.mine()

  // The same phrase opens the same wallet on a page that has none of the first one's local state.
  const other = await openWallet({}, phrase)
  await openApp(other.page, 'Viv Evizu')
  await other.page.getByRole('button', { name: /Harbor End/ }).click()
  // Any amount will do, since the city may have earned or spent before the pause.
  await treasury(other.page).getByText(/\$\d/).waitFor()
  expect(await other.page.getByRole('heading', { name: /Harbor End/ }).count()).toBe(1)
  await Promise.all([page, other.page].map((one) => one.context().close()))
})
