/*
 * Opens the question before a payment and goes back twice: the first step closes only the question
 * and keeps the typed 0.5, the second leaves the form, and the balance still shows the funded
 * 100,000,000 satoshis as 1 BSV.
 */
import { expect, test } from 'vitest'
import { balance, follow } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'

const SHOP = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

test('the back key takes back the question before a payment, then leaves the page, and nothing is paid', async () => {
  const { page } = await openWallet()
  const question = page.getByRole('dialog')
  const amount = page.getByLabel('Amount')
  await fund(page, 100_000_000)
  await follow(page, 'Send', { 'Send to': SHOP, Amount: '0.5' }, 'Send 0.5 BSV')
  await question.waitFor()

  await page.goBack()
  await question.waitFor({ state: 'detached' })
  expect(await amount.inputValue()).toBe('0.5')

  await page.goBack()
  await amount.waitFor({ state: 'detached' })
  expect(await balance(page)).toBe('1 BSV')
  await page.context().close()
})
