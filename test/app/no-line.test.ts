// A browser that loses its connection at the lock screen: the wallet of somebody on a train.
import { expect, test } from 'vitest'
import { follow, lock, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'

test('without a connection the wallet still opens, shows its recovery phrase, and can be locked', async () => {
  const { page, phrase } = await openWallet()
  await lock(page)
  // Load the page again, so that nothing from an earlier unlock helps.
  await page.reload()
  await page.getByLabel('Password', { exact: true }).waitFor()
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await unlock(page, PASSWORD)
  await follow(page, 'Settings', 'Back up', { 'Your Quenrix password': PASSWORD }, 'Show the recovery phrase')
  const words = page.getByRole('dialog').getByRole('listitem')
  await words.first().waitFor()
  expect((await words.allInnerTexts()).join(' ')).toBe(phrase)
  await page.keyboard.press('Escape')
  await lock(page)
  await page.context().close()
})
