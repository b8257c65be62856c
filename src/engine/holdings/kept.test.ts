/*
 * Runs payments that were signed and handed over with `radioPayment`, but not sent, against a
 * local chain that the four tests share. Each test makes its own wallet and receivers, so amounts
 * do not mix. `twinOf` stands for opening the app again: what the twin knows about a kept payment
 * comes from the wallet file, through `restoreKept`.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Network } from '../../../network/open.ts'
import {
  fund,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  twinOf,
  twoInOne,
  walletWith,
} from '../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('the coins of a payment that was handed over offline stay set aside until it reaches the miners', async () => {
  const first = await walletWith(network, 10_000, 20_000)
  const heard = await stranger()
  const shop = await stranger()
  const { rawTx, txid } = await first.radioPayment(heard, 9_000)
  await first.send({ to: shop, satoshis: 9_000 })

  // The app is opened again before the receiver hands the payment to the miners.
  const wallet = twinOf(first)
  await wallet.refresh()
  // The radio payment holds the 10,000 coin, and the 9,000 for the shop came out of the 20,000
  // coin. That leaves a little under 11,000 free: too little for 15,000 or for two times 8,000,
  // but enough for 5,000.
  expect(wallet.keptPayments()).toMatchObject([{ txid, rawTx, to: heard, satoshis: 9_000 }])
  const short = 'is set aside for a payment that you signed but did not send'
  await expect(wallet.send({ to: shop, satoshis: 15_000 })).rejects.toThrow(short)
  await expect(wallet.payMany([1, 2].map(() => [{ lockingScript: '51', satoshis: 8_000 }]))).rejects.toThrow(short)
  await wallet.send({ to: shop, satoshis: 5_000 })

  network.main.accept(rawTx)
  network.main.mine()
  await wallet.refresh()
  // `settleKept` drops the note only after the network confirms that it has the transaction, which
  // may be later than the end of `refresh`.
  await vi.waitFor(() => expect(wallet.keptPayments()).toEqual([]))
  expect([paidTo(network, heard), paidTo(network, shop)]).toEqual([9_000, 14_000])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that was handed over offline can be discarded, which frees its coins, or sent from here', async () => {
  const wallet = await walletWith(network, 10_000)
  const to = await stranger()
  const { reference } = await wallet.radioPayment(to, 1_000)
  // The wallet has a single coin, so the next send can only work if discarding freed it.
  expect([wallet.discardPrepared(reference), wallet.keptPayments()]).toEqual([true, []])
  await wallet.send({ to, satoshis: 1_000 })

  const again = twinOf(wallet)
  const { reference: second } = await again.radioPayment(to, 2_000)
  await twinOf(again).commitPrepared(second)
  expect(paidTo(network, to)).toBe(3_000)
})

test('if a payment that was handed over offline is discarded and made again, only one of the two can count', async () => {
  const wallet = await walletWith(network, 20_000)
  const to = await stranger()
  const { rawTx, reference } = await wallet.radioPayment(to, 9_000)
  // This coin alone could cover the next payment.
  await fund(network, wallet, 12_000)
  wallet.discardPrepared(reference)
  const again = twinOf(wallet)
  expect(again.state().unsent).toBeUndefined()
  // The new 12,000 coin could pay 9,100 by itself. The conflict below shows that the payment also
  // spends the discarded payment's coin, as noted by `cancelKept`.
  await again.send({ to, satoshis: 9_100 })
  expect(() => network.main.accept(rawTx)).toThrow('txn-mempool-conflict')
  expect(paidTo(network, to)).toBe(9_100)
})

test('a payment that was handed over offline is still known after its wallet was removed and added again', async () => {
  const { wallet, asked } = await twoInOne(network)
  const to = await stranger()
  // Read the phrase before the source is removed, because it is needed to add the same keys again.
  const phrase = wallet.sources.find(({ id }) => id === asked)?.secret ?? ''
  const { rawTx, reference } = await wallet.radioPayment(to, 9_000)
  wallet.removeSource(asked)

  const again = twinOf(wallet)
  const { source } = await again.createNativeWallet('Back again', phrase)
  again.setIdentitySource(source.id)
  await fund(network, again, 12_000)
  expect(again.keptPayments()).toMatchObject([{ rawTx }])
  // The next payment spends the same coin, so that only one of the two can count.
  again.discardPrepared(reference)
  await again.send({ to, satoshis: 9_100 })
  expect(() => network.main.accept(rawTx)).toThrow('txn-mempool-conflict')
})
