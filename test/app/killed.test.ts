// The phone ends the app at the worst moments, and its user opens it again.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { balance, chooseFirstPassword, startSending, unlock, unlockNew } from './drive/app-driver.ts'
import { fund, minersTake } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'

test('new words are shown until they are written down, and a payment cut short is made once', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const open = async (): Promise<Page> => {
    const page = await context.newPage()
    await page.goto(network.app)
    return page
  }
  let page = await open()
  await chooseFirstPassword(page, PASSWORD)
  const words = page.getByRole('dialog', { name: 'Your recovery phrase' }).getByRole('listitem')
  await words.first().waitFor()
  const shown = (await words.allInnerTexts()).join(' ')
  await page.close()

  page = await open()
  expect(await unlockNew(page, PASSWORD)).toBe(shown)
  await fund(page, 300_000, 400_000)

  const taken = minersTake(page)
  await startSending(page, FRIEND, '0.001')
  await taken
  await page.close()
  expect(paidTo(network, FRIEND)).toBe(100_000)
  network.main.mine()

  page = await open()
  await unlock(page, PASSWORD)
  await expect.poll(() => balance(page)).toMatch(/^0\.0059/)
  await page.getByText('Quenrix closed while a payment of 0.001 BSV was being sent.').waitFor()
  // Sent again, it is the same payment, and the app says so.
  await startSending(page, FRIEND, '0.001')
  await page.getByRole('heading', { name: /^It already went out at / }).waitFor()
  expect(paidTo(network, FRIEND)).toBe(100_000)
  await context.close()
})
