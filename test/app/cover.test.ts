// A wallet with too little BSV can still pay: another of its coins is turned into BSV on the way.
import { expect, test } from 'vitest'
import { balance, coinAddress, openHolding, receiveAddress } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const FRIEND = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'

test('a shortfall of BSV is covered by a swap from SOL, and the payment goes through', async () => {
  const { page } = await openWallet()
  // 100,000 satoshis are the 0.001 BSV that the balance has to show below, far less than the 0.5
  // BSV to be paid.
  network.main.pay(await receiveAddress(page), 100_000)
  network.main.mine()
  const address = await coinAddress(page, 'Solana')
  // In lamports, a billion to one SOL, so this is 2 SOL.
  network.chains.coins.sol.pay(address, 2_000_000_000n)
  await page.getByRole('button', { name: 'Resync' }).click()
  await expect.poll(() => balance(page)).toBe('0.001 BSV')

  await openHolding(page, 'Bitcoin SV', 'Send')
  await page.getByRole('button', { name: 'in BSV' }).click()
  await page.getByLabel('Who it goes to').fill(FRIEND)
  await page.getByLabel('How much').fill('0.5')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByRole('button', { name: 'Send now' }).click()

  const cover = page.getByRole('dialog', { name: 'Pay with another coin' })
  await cover.getByRole('button', { name: /SOL/ }).click()
  await cover.getByRole('button', { name: 'Pay with SOL' }).click()
  // The screen shortens the address to its first six and last six characters.
  await page.getByText('Sent 0.5 BSV to 1K6LZd…bYMc4f.').waitFor()

  const paid = [...network.main.transactions()].flatMap(({ outputs }) => outputs)
  const lock = network.main.lockOf(FRIEND)
  // Exactly one output pays the friend's script, with the full 0.5 BSV: a second payment or a
  // partial one would change the list.
  expect(paid.filter(({ script }) => Buffer.from(script).equals(lock)).map(({ satoshis }) => satoshis)).toEqual([
    50_000_000,
  ])
  // Only a drop is checked, as the exact cost depends on the swap's rate and fees.
  expect(network.chains.coins.sol.balance(address)).toBeLessThan(2_000_000_000n)
  await page.context().close()
})
