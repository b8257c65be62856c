// A new user's first hour, and the day after the phone was lost: what was backed up is there again, to the last
// satoshi.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { friendKey } from '../../network/services/friends.ts'
import {
  acceptPayment,
  addWalletByPhrase,
  backUp,
  balance,
  claimHandle,
  createWallet,
  history,
  ownNames,
  receiveAddress,
  registerDomain,
  restoreBackupFile,
  restoreWalletFile,
  send,
  startOver,
  unlock,
  walletsHeld,
} from './drive/app-driver.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
/** A wallet from before Quenrix, and its first address, m/44'/236'/0'/0/0. */
const OLD = {
  phrase: 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about',
  address: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f',
}

async function newPhone(): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  return page
}

const resync = (page: Page): Promise<void> => page.getByRole('button', { name: 'Resync' }).click()

/**
 * Whether payments draw on all wallets, which is off until the user turns it on. With `change`, it is switched first.
 */
async function drawsOnAll(page: Page, change = false): Promise<boolean> {
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  const choice = page.getByLabel(/^Let payments draw on every wallet/)
  const row = page.getByText('Which wallet pays', { exact: true }).first()
  await row.waitFor()
  // The row is folded when there is only one wallet.
  if (!(await choice.isVisible())) await row.click()
  if (change) {
    await choice.click()
    await page.getByText('Saved.').waitFor()
  }
  const isOn = await choice.isChecked()
  await page.getByRole('button', { name: 'Wallet', exact: true }).first().click()
  return isOn
}

/** What Ann did in her first hour; all of it is in one block. */
const PAST = ['$bob', '$bob', 'Got ann.vyk', 'Pointed a .vyk name', 'Received', 'Set a name', 'carol@friends.example']
/** Without the moves by which the wallet opens its mailbox: how many there are depends on how long the hour takes. */
const sortedHistory = async (page: Page): Promise<string[]> =>
  (await history(page)).filter((title) => !/mailbox$|within the wallet$/.test(title)).sort()

test('a new user is paid, pays, and has everything again after the phone is lost', async () => {
  const bob = await newPhone()
  const ann = await newPhone()
  await createWallet(bob, PASSWORD)
  await claimHandle(bob, 'bob')

  await createWallet(ann, PASSWORD)
  network.main.pay(await receiveAddress(ann), 150_000_000)
  network.main.mine()
  await resync(ann)
  await expect.poll(() => balance(ann)).toBe('1.5 BSV')

  expect(await send(ann, OLD.address, '0.25')).toBe('Sent 0.25 BSV.')
  expect(await send(ann, 'carol@friends.example', '0.05')).toBe('Sent 0.05 BSV to carol@friends.example')
  expect(paidTo(network, addressOf(publicKeyOf(friendKey('carol'))))).toBe(5_000_000)
  expect(await send(ann, 'bob', '0.1')).toBe('Sent 0.1 BSV to bob')
  expect(await acceptPayment(bob)).toBe('10,000,000 sats are yours.')
  await claimHandle(ann, 'ann')
  await send(bob, 'ann', '0.04')
  expect(await acceptPayment(ann)).toBe('4,000,000 sats are yours.')
  await registerDomain(ann, 'ann.vyk')
  await bob.context().close()

  await addWalletByPhrase(ann, OLD.phrase, 'Old savings')
  network.main.mine()
  await resync(ann)
  const both = [expect.stringMatching(/^Quenrix: 1\.139\d+ BSV$/), 'Old savings: 0.25 BSV']
  await expect.poll(() => walletsHeld(ann)).toEqual(both)
  const held = await walletsHeld(ann)
  await expect.poll(() => sortedHistory(ann)).toEqual(PAST)
  const names = ['$ann', 'ann.vyk']
  expect(await ownNames(ann)).toEqual(names)
  expect([await drawsOnAll(ann), await drawsOnAll(ann, true)]).toEqual([false, true])

  const plain = await backUp(ann, PASSWORD, 'Backup file')
  const locked = await backUp(ann, PASSWORD, 'Locked backup file')
  await ann.context().close()

  // The plain file has every wallet; the locked one also has all settings.
  const next = await newPhone()
  await restoreBackupFile(next, 'another password', plain)
  await expect.poll(() => walletsHeld(next)).toEqual(held)
  expect([await ownNames(next), await drawsOnAll(next)]).toEqual([names, false])

  await next.reload()
  await startOver(next)
  await restoreWalletFile(next, locked)
  await unlock(next, PASSWORD)
  await expect.poll(() => walletsHeld(next)).toEqual(held)
  expect([await ownNames(next), await drawsOnAll(next)]).toEqual([names, true])
  await expect.poll(() => sortedHistory(next)).toEqual(PAST)
  await next.context().close()
})
