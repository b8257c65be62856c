/*
 * Checks that a payment is neither lost nor made twice when the app ends before its wallet file is
 * written. A clone of the export plays the file on disk, and openWallet turns it into a second
 * wallet, which is compared with the first one or with the ledger. Where the clone is taken before
 * the payment, it can't contain it, so the second wallet must learn of the payment in another way.
 * The tests share cutShort, which swaps the app's request function for the length of one payment.
 */
import { expect, test, vi } from 'vitest'
import { wifOf } from '#chain/keys/wif.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import { randomBytes } from '#common/random.ts'
import { useRequest } from '#common/request.ts'
import type { SendRequest } from '#common/types/payments.ts'
import type { MasterWallet } from './master-wallet.ts'
import { openWallet } from './open-wallet.ts'
import {
  fund,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  twinOf,
  walletWith,
} from './payments/on-chain.testing.ts'

/** Sends a payment to the miners, but keeps their answer from the app, as if the app had ended. */
async function cutShort(wallet: MasterWallet, payment: SendRequest): Promise<void> {
  let putBack = () => {}
  // Ends as soon as the miners have answered, while wallet.send is still waiting. A send that
  // fails before that rejects it instead of letting the test hang.
  await new Promise<void>((gone, failed) => {
    putBack = useRequest(async (url, init) => {
      // The request is really carried out first, so the ledger has the payment before its answer
      // is held back.
      const answer = await fetch(url, init)
      if (!url.startsWith(`${hosts.arc}/v1/tx`)) return answer
      gone()
      // A promise that never settles: the wallet learns neither success nor failure.
      return new Promise(() => {})
    })
    wallet.send(payment).catch(failed)
  })
  // Must happen before the next wallet opens, or its own requests to ARC would get no answer
  // either.
  putBack()
}

test('a payment that the end of the app cut short is made once, even if the saved file has no coins yet', async () => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000, 50_000)
  // Taken before the payment and without the snapshot, so the file knows neither the payment nor
  // any coins.
  const { snapshot: _, ...saved } = structuredClone(wallet.export())
  const to = await stranger()
  const payment = { to, satoshis: 4_000 }

  await cutShort(wallet, payment)
  network.main.mine()

  const again = await openWallet(saved)
  expect(again.state().cutShort).toMatchObject([{ sent: 4_000 }])
  await again.refresh()
  // Asks for the same payment again. The payee must end up with 4,000 satoshis, not 8,000.
  await again.send(payment)
  expect(paidTo(network, to)).toBe(4_000)
  await network.close()
})

const lockTo = (address: string) => toHex(p2pkhScript(address))

test.each<[string, (wallet: MasterWallet, own: string, other: string) => Promise<unknown>]>([
  ['to a stranger', (wallet, _, other) => wallet.send({ to: other, satoshis: 4_000 })],
  ['to another wallet of the app', (wallet, own) => wallet.send({ to: own, satoshis: 4_000 })],
  ['of everything', (wallet, own) => wallet.send({ to: own, sweep: true })],
  ['to scripts', (wallet, _, other) => wallet.sendToScripts([{ lockingScript: lockTo(other), satoshis: 4_000 }])],
  [
    'to many at once',
    (wallet, _, other) =>
      wallet.payMany([1_000, 2_000].map((satoshis) => [{ lockingScript: lockTo(other), satoshis }])),
  ],
])('a payment %s stays paid when the app ends before the file is written', async (_, pay) => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000, 60_000)
  // Added before the file is cloned, so that the reopened wallet also counts the paper wallet's
  // address as its own.
  const paper = await wallet.addWif(wifOf(randomBytes(32)), 'Paper')
  const saved = structuredClone(wallet.export())
  await pay(wallet, paper.keys[0]?.address ?? '', await stranger())
  const again = await openWallet(saved)
  // Compared before any refresh, so the payment must already be accounted for without a new read
  // of the chain.
  expect(again.state().totalSatoshis).toBe(wallet.state().totalSatoshis)
  expect(again.state().cutShort).toBeUndefined()
  await again.refresh()
  expect(inWallet(again)).toEqual(onLedger(network, again))
  await network.close()
})

test('a payment that was undone before the file was written stays undone', async () => {
  const network = await openChain()
  const wallet = await walletWith(network, 50_000)
  const before = inWallet(wallet)
  // Only the date is faked. Real timers keep running for the requests.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 4_000 })
  // The ledger forgets the payment, and the clock moves on nine minutes before the wallet checks
  // what became of it.
  network.main.drop(txid)
  vi.setSystemTime(Date.now() + 9 * 60_000)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  await wallet.refresh()
  const saved = structuredClone(wallet.export())
  if (saved.snapshot) wallet.strikeSaved(saved.snapshot)
  const again = await openWallet(saved)
  expect(inWallet(again)).toEqual(before)
  vi.useRealTimers()
  await network.close()
})

test('a payment that the end of the app cut short is made once, even if the saved file lacks the address that paid', async () => {
  const network = await openChain()
  const wallet = await walletWith(network)
  // Cloned before the search below, so this file lacks the later addresses.
  const saved = structuredClone(wallet.export())
  // Another device with the same phrase is paid at later addresses. This device only finds them when it searches again.
  const other = twinOf(wallet)
  other.updateSettings({ fixedReceiveAddress: false })
  await fund(network, other, 50_000)
  await fund(network, other, 50_000)
  await wallet.rescan(wallet.sources[0]?.id ?? '')
  await wallet.refresh()
  const to = await stranger()
  // More than either coin of 50,000 holds, so the payment has to spend both of them, at addresses
  // that the saved file lacks.
  const payment = { to, satoshis: 70_000 }
  await cutShort(wallet, payment)
  network.main.mine()

  const again = await openWallet(saved)
  // Makes sure that the reopened file really lacks addresses, as the test would otherwise prove
  // nothing.
  expect(wallet.allAddresses().length).toBeGreaterThan(again.allAddresses().length)
  expect(again.state().cutShort).toMatchObject([{ sent: 70_000 }])
  // Gives the reopened wallet enough money to pay a second time, so that a lack of coins can't be
  // what prevents it.
  await fund(network, again, 100_000)
  await again.send(payment)
  expect(paidTo(network, to)).toBe(70_000)
  await network.close()
})
