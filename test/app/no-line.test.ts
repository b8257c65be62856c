// A browser that can load nothing more of the app from the lock screen on: on a train, or after an update of the server.
import { expect, test } from 'vitest'
import { friendKey } from '../../network/services/friends.ts'
import { testWallet } from '../../network/services/test-wallet.ts'
import { follow, lock, receiveAddress, send, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

test('without a connection the wallet still opens, shows its recovery phrase, and can be locked', async () => {
  const { page, phrase } = await openWallet()
  await lock(page)
  // Load the page again, so that nothing from an earlier unlock helps.
  await page.reload()
  await page.getByLabel('Password', { exact: true }).waitFor()
  // Whatever the lock screen fetches ahead must have arrived before the line is cut, or the unlock
  // would depend on how fast it loaded.
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  await unlock(page, PASSWORD)
  await follow(page, 'Settings', 'Back up', { 'Your Quenrix password': PASSWORD }, 'Show the recovery phrase')
  const words = page.getByRole('dialog').getByRole('listitem')
  await words.first().waitFor()
  // `allInnerTexts` does not wait for anything, hence the wait for the first word above. The
  // joined words must equal the phrase from when the wallet was opened, in the same order.
  expect((await words.allInnerTexts()).join(' ')).toBe(phrase)
  await page.keyboard.press('Escape')
  await lock(page)
  await page.context().close()
})

test('after an update has removed the files of the open version, its user can still pay a person', async () => {
  // Bob has no browser here. His key and his number are entered with the reader and the network,
  // so that "#22" leads to somebody who can be paid.
  const bob = testWallet(network, friendKey('bob'))
  network.reader.keys.set(bob.address, bob.identityKey)
  network.numbers.set(bob.address, [22])
  const { page } = await openWallet()
  network.main.pay(await receiveAddress(page), 100_000_000)
  network.main.mine()
  await page.reload()
  await page.getByLabel('Password', { exact: true }).waitFor()
  await page.waitForLoadState('networkidle')
  // Only files under `assets` are gone; other requests still get through, as a payment needs them.
  await page.route('**/assets/**', (route) => route.fulfill({ status: 404 }))
  await unlock(page, PASSWORD)
  // Brings in the 1 BSV paid above, before part of it is spent.
  await page.getByRole('button', { name: 'Resync' }).click()
  expect(await send(page, '#22', '0.01')).toBe('Sent 0.01 BSV to #22')
  await page.context().close()
})
