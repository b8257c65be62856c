/*
 * Pays for the mailbox advertisement on a chain of the test's own while a listener on
 * `quenrix:paying` must stay silent, then checks how the history names that payment.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { openChain } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../network/open.ts'
import { walletForPage } from './app-wallet/app-wallet.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('the history names the payment for the mailbox, even on another device, and no screen shows that it is being made', async () => {
  const { wallet, app } = await walletForPage(network, 100_000)
  const told = vi.fn()
  const stop = listen('quenrix:paying', told)
  await wallet.advertiseMailboxDaily(hosts.mail, app.ownPeerWallet(), async () => {})
  stop()
  expect(told).not.toHaveBeenCalled()
  // Drops the wallet's own record of the ad, as on a device that never made it, so the history
  // must name the payment without it.
  wallet.saveMailboxAd(null)
  network.main.mine()
  await wallet.refresh()
  const [line] = await wallet.activity()
  expect(line).toMatchObject({ what: 'Opened your mailbox', kind: 'self' })
})
