import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { installMobileFacade } from '#facade/frame.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { payOnce } from './pay-once.ts'

const PAYEE = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
let network: Network

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  installMobileFacade()
  await window.quenrix.vault.create('correct horse battery', PHRASE)
  const { address } = await window.quenrix.wallet.identityAddress()
  for (let coins = 0; coins < 4; coins++) network.main.pay(address, 5_000_000)
  network.main.mine()
  await window.quenrix.wallet.refresh()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

test.each([
  ['an address', () => ({ to: PAYEE, satoshis: 700 })],
  ['a script', () => [{ lockingScript: toHex(network.main.lockOf(PAYEE)), satoshis: 900 }]],
])('a payment to %s that went out without an answer is reported as earlier, the next as new', async (_, wish) => {
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader', 'explorer']) network.fault(name, { drop: true })
  await expect(payOnce(wish())).rejects.toThrow('It may have gone out all the same.')
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)

  const before = await payOnce(wish())
  expect(before.isFromBefore).toBe(true)
  // Two presses at the same time make one payment.
  const [now, second] = await Promise.all([payOnce(wish()), payOnce(wish())])
  expect([now.isFromBefore, second]).toEqual([false, { txid: now.txid, isFromBefore: true }])
  expect(now.txid).not.toBe(before.txid)
})
