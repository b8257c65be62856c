/*
 * Runs clicks against a network from openChain and checks who was tipped and how many click coins
 * are left. Both tests share that network, so each makes its own wallet and payees to keep the
 * sums apart.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { shortenPauses } from '#common/clock.ts'
import type { Network } from '../../../../network/open.ts'
import { inWallet, onLedger, openChain, paidTo, stranger, walletWith } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  shortenPauses(0.01)
  network = await openChain()
})
afterAll(() => network.close())

test('if somebody new gets the tips, new coins are made for the clicks', async () => {
  const wallet = await walletWith(network, 200_000)
  const before = await stranger()
  const now = await stranger()
  // 25 coins are made for these 5 clicks: 25 tips of 10 satoshis are 250, and 20 coins stay.
  expect((await wallet.clicks('tea', 5, 1, [{ address: before, sats: 10 }])).left).toBe(20)
  // The 20 coins would be enough, but their tips went to `before`.
  await wallet.clicks('tea', 5, 6, [{ address: now, sats: 10 }])
  expect([paidTo(network, before), paidTo(network, now)]).toEqual([250, 250])
})

test('the coins of clicks that were refused are used for the next clicks', async () => {
  const wallet = await walletWith(network, 200_000)
  const house = await stranger()
  const tips = [{ address: house, sats: 10 }]
  const services = ['arc', 'reader', 'fallback-reader', 'explorer']
  // Only the transaction that makes the coins is taken. After that, the services refuse everything.
  const broadcastTx = wallet.broadcastTx.bind(wallet)
  wallet.broadcastTx = async (tx) => {
    const txid = await broadcastTx(tx)
    for (const name of services) network.fault(name, { refuse: { status: 400, text: 'policy: try again later' } })
    return txid
  }
  expect(await wallet.clicks('tea', 5, 1, tips)).toMatchObject({ failed: 5, txids: [], left: 25 })
  for (const name of services) network.fault(name, null)
  // All 5 coins came back, so 25 clicks need no new ones, and the tips stay at 250.
  expect(await wallet.clicks('tea', 25, 1, tips)).toMatchObject({ failed: 0, tipped: 0, left: 0 })
  expect(paidTo(network, house)).toBe(250)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})
