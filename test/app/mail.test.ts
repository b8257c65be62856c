// Letters between people: the app says what became of each one, and none is lost.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { follow, openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

async function person(number: number): Promise<Page> {
  const { page } = await openWallet()
  const { address, pub } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  network.numbers.set(address, [number])
  network.reader.keys.set(address, pub)
  return page
}

/** Fills the page's storage to the last character, or makes room again. */
const fillStore = (page: Page, full: boolean): Promise<void> =>
  page.evaluate((isFull) => {
    if (!isFull) return localStorage.removeItem('filler')
    let text = ''
    for (let size = 2 ** 23; size >= 1; size = Math.floor(size / 2)) {
      try {
        localStorage.setItem('filler', text + 'x'.repeat(size))
        text += 'x'.repeat(size)
      } catch {
        // Half of it may fit.
      }
    }
  }, full)

test('the sender of a letter to five people reads who got it, and a full device does not lose new mail', async () => {
  const [ann, bob, cyd] = await Promise.all([person(21), person(22), person(23)])
  await openApp(bob, 'Mail')
  await bob.getByText('Nothing new.').waitFor()
  await fillStore(bob, true)

  await openApp(ann, 'Mail')
  await follow(
    ann,
    'Write',
    { To: '#22, #23 #98; kofi@friends.example #99', Subject: 'Tea', Letter: 'At five?' },
    'Send',
  )
  await ann.getByRole('alert').getByText('Sent to #22, #23, kofi@friends.example.').waitFor()
  expect(await ann.getByRole('alert').innerText()).toContain('#98: Nobody is 98. · #99: Nobody is 99.')
  expect(await ann.getByLabel('Letter', { exact: true }).inputValue()).toBe('At five?')

  await follow(bob, 'Check')
  await bob.getByText(/^There is no room for new mail/).waitFor()
  await fillStore(bob, false)
  // The app may fetch the letter by itself before this press does.
  await follow(bob, 'Check')
  await bob.getByRole('button', { name: /Tea/ }).click()
  await bob.getByText('At five?', { exact: true }).waitFor()
  expect(await bob.getByText('Not verified').count()).toBe(0)

  // Cyd comes back after a while, is told of the letter, and led to it.
  await cyd.clock.install()
  await cyd.clock.fastForward('02:01')
  await cyd.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await cyd.getByRole('status').getByText('Tea').click()
  await cyd.getByText('At five?', { exact: true }).waitFor()
  await Promise.all([ann, bob, cyd].map((page) => page.context().close()))
})
