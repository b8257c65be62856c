/*
 * Checks how waiting payments get marked as on the chain once more than 20 of them wait. The first
 * test feeds the marking function invented payments directly, under fake timers and a stubbed
 * request. The second sends real messages between two wallets on a test network shared by the
 * file, and counts the requests to the explorer. An answer shows only at a later look, so both
 * look repeatedly.
 */
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { txidOf } from '#chain/tx/read.ts'
import { fromHex } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { testWallet } from '../../../network/services/test-wallet.ts'
import { personKey } from '../../../test/person.ts'
import { chainMarks } from './on-chain.ts'
import { PeerPay } from './peer-pay.ts'

let network: Network
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

test('a new payment is soon found on the chain, though thousands of invented ones wait', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const raw = `0100000001${'00'.repeat(36)}00ffffffff01${'00'.repeat(13)}`
  const found = [{ txid: txidOf(raw), hex: raw }]
  const restore = useRequest(async (_, init) => Response.json(String(init?.body).includes(txidOf(raw)) ? found : []))
  const waiting = (txid: string): WaitingPayment => {
    // The marker skips four bytes and reads the next 32 as the txid, which a transaction holds in
    // reverse byte order.
    const transaction = [1, 1, 1, 1, ...fromHex(txid).reverse()]
    return { sender: '', messageId: txid, token: { amount: 1, transaction } }
  }
  const invented = Array.from({ length: 2_000 }, (_, i) => waiting(String(i).padStart(64, '0')))
  const marked = chainMarks()
  // Only the first look may start a round: 100 txids in five requests, one every two seconds. If
  // all 20 looks queued theirs, the ten seconds below would not be enough.
  for (let look = 0; look < 20; look++) marked(invented)
  await vi.advanceTimersByTimeAsync(10_000)
  // The real payment comes last, as the newest. Among payments never asked about, the last goes
  // first, so the second round includes it.
  const all = [...invented, waiting(txidOf(raw))]
  marked(all)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(marked(all).at(-1)?.isOnChain).toBe(true)
  restore()
})

test('if many payments wait, the chain is asked once which of them it has, and later again about the missing ones', async () => {
  const payer = new PeerPay(testWallet(network, personKey('payer')).wallet, hosts.reader)
  const { wallet, identityKey } = testWallet(network, personKey('payee'))
  const payee = new PeerPay(wallet, hosts.reader)
  const pay = async (satoshis: number) => {
    await payer.send(identityKey, satoshis)
    return network.main.waiting.at(-1)
  }
  const invent = async (satoshis: number) => {
    const tx = await pay(satoshis)
    network.main.drop(tx?.txid ?? '')
    return tx
  }
  const onChain = async () =>
    (await payee.waiting()).filter(({ isOnChain }) => isOnChain).map(({ token: { amount } }) => amount)
  let questions = 0
  const restore = useRequest((url, init) => {
    if (url.startsWith(hosts.explorer)) questions++
    return fetch(url, init)
  })

  // These 19 and the real one make 20, which is still too few to ask about.
  for (let i = 1; i < 20; i++) await invent(90_000 + i)
  await pay(500)
  expect(await payee.waiting()).toHaveLength(20)
  expect(questions).toBe(0)

  const late = await invent(600)
  await expect.poll(onChain).toEqual([500])
  // 21 txids need two requests, at 20 in each.
  await expect.poll(() => questions).toBe(2)
  expect(await onChain()).toEqual([500])

  // Some wallets deliver the message before they send the payment.
  network.main.accept(late?.raw ?? '')
  // Keep the real clock, or the mock would call itself.
  const clock = Date.now
  vi.spyOn(Date, 'now').mockImplementation(() => clock() + 700_000)
  await expect.poll(onChain).toEqual([500, 600])
  // The 500 is already known, so the 20 missing ones fit in one more request.
  expect(questions).toBe(3)
  restore()
})
