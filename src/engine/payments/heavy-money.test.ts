/*
 * Checks how payments treat coins whose transaction also carries a megabyte of data. The tests
 * share one simulated network, and each pays into a wallet of its own, mines a block and refreshes
 * before it spends. What they compare is the number of inputs, the change, and whether the wallet
 * holds the large transaction.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { OP } from '#chain/scripts/opcodes.ts'
import { writeScript } from '#chain/scripts/write.ts'
import type { Network } from '../../../network/open.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openChain, stranger, walletWith } from './on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/** A wallet with 50,000 satoshis of its own, and two coins that a stranger sent together with a large file. */
async function walletWithFile(): Promise<{ wallet: MasterWallet; txid: string }> {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const { txid } = network.main.pay([
    { script: network.main.lockOf(address), satoshis: 20_000 },
    { script: network.main.lockOf(address), satoshis: 30_000 },
    { script: writeScript(OP.FALSE, OP.RETURN, new Uint8Array(1_000_000)), satoshis: 0 },
  ])
  network.main.mine()
  await wallet.refresh()
  // The size may arrive after the refresh has finished, and the choice of coins depends on it.
  await vi.waitUntil(() => wallet.woc.sizes.has(txid))
  return { wallet, txid }
}

test('a payment only fetches the megabytes that a stranger sent along with some coins if no others can pay', async () => {
  const { wallet, txid } = await walletWithFile()
  const { inputsUsed } = await wallet.send({ to: await stranger(), satoshis: 5_000 })
  expect([inputsUsed, wallet.woc.hasTx(txid)]).toEqual([1, false])
  // About 45,000 satoshis are left outside the file's transaction, so 90,000 also needs the 20,000
  // and the 30,000 that came with it.
  await wallet.send({ to: await stranger(), satoshis: 90_000 })
  expect(wallet.woc.hasTx(txid)).toBe(true)
})

test('a payment of everything takes the money that came together with a large file, too', async () => {
  const { wallet } = await walletWithFile()
  const { inputsUsed } = await wallet.send({ to: await stranger(), sweep: true })
  expect([inputsUsed, wallet.utxos]).toEqual([3, []])
})

test('after a payment waited in vain for the large file that came with a small coin, the next one takes another coin', async () => {
  const wallet = await walletWith(network, ...Array<number>(24).fill(6_000))
  const { address } = await wallet.receiveAddress()
  const { txid } = network.main.pay([
    { script: network.main.lockOf(address), satoshis: 2_000 },
    { script: writeScript(OP.FALSE, OP.RETURN, new Uint8Array(1_000_000)), satoshis: 0 },
  ])
  network.main.mine()
  await wallet.refresh()
  // Only requests for this transaction go unanswered, so the payment hangs while it reads the
  // small coin's source.
  for (const name of ['explorer', 'junglebus']) network.fault(name, { silence: true, only: txid })
  const request = { to: await stranger(), satoshis: 1_000 }
  const payment = wallet.send(request)
  await vi.waitUntil(() => wallet.stopSend)
  wallet.stopSend?.()
  await expect(payment).rejects.toThrow('Nothing was sent')
  // The failed payment doesn't wait for the weighing that it starts, so the size can come after
  // the rejection.
  await vi.waitUntil(() => wallet.woc.sizes.has(txid))
  // Change of 4,977 proves that a 6,000 coin paid: 6,000 - 1,000 - 23 for the fee. The 2,000 coin
  // would leave less than 1,000.
  expect(await wallet.send(request)).toMatchObject({ change: 4_977 })
  for (const name of ['explorer', 'junglebus']) network.fault(name, null)
})
