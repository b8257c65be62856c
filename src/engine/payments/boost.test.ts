/*
 * Checks the speeding up of payments that wait for a block, by running wallets against a network
 * opened for these tests. A payment arrives through `network.main.pay`, and `refresh` puts it on
 * the wallet's lists, which is all the boost chooses from. The results are then compared with the
 * ledger or with exact amounts. All tests share one network, so a fault set in one has to be
 * cleared again.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Network } from '../../../network/open.ts'
import { fund, heldBy, inWallet, onLedger, openChain, twoInOne, walletWith } from './on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('a stuck payment is sped up with what it paid the wallet, and the posting pocket stays apart', async () => {
  const wallet = await walletWith(network)
  const pocket = wallet.createPocket()
  const home = await wallet.receiveAddress()
  const away = await wallet.receiveAddress(pocket.id)
  const script = (address: string) => network.main.lockOf(address)
  const { txid } = network.main.pay([
    { script: script(away.address), satoshis: 5_000 },
    { script: script(home.address), satoshis: 10_000 },
  ])
  await wallet.refresh()
  // One payment with two outputs counts once: 5,000 + 10,000 = 15,000 satoshis, whichever source
  // holds them.
  expect(wallet.stuckTransactions()).toEqual([{ txid, satoshis: 15_000, outputs: 2 }])

  const boost = await wallet.boostTransaction(txid)
  expect(boost.effectiveRate).toBeGreaterThanOrEqual(300)
  const child = network.main.tx(boost.txid)
  // Sources that are not kept apart are tried first, so the child spends the 10,000 and leaves the
  // pocket's 5,000 alone.
  expect(child?.spends.map(({ satoshis }) => satoshis)).toEqual([10_000])
  expect(child?.outputs.map(({ satoshis }) => satoshis)).toEqual([10_000 - boost.childFee])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // Now the pocket's own coin can speed the payment up, too.
  await wallet.boostTransaction(txid)
  // The child pays back to the source of the coin it spent, so the pocket still has one coin, now
  // less the fee.
  expect(wallet.utxos.filter(({ sourceId }) => sourceId === pocket.id)).toHaveLength(1)
})

test('the money of a payment that is sped up goes to the wallet that asked, even if the user switches to another one', async () => {
  const { wallet, asked, other } = await twoInOne(network)
  const { txid } = network.main.pay((await wallet.receiveAddress()).address, 10_000)
  await wallet.refresh()
  const boost = wallet.boostTransaction(txid)
  // There is no `await` before this switch, so it happens while the boost is under way. The boost
  // notes who asked before its first `await`.
  wallet.setIdentitySource(other)
  const { childFee } = await boost
  expect([heldBy(wallet, asked), heldBy(wallet, other)]).toEqual([[100_000, 10_000 - childFee], [100_000]])
})

test('if the answer is lost when a payment is sped up, it is not called refused, and its money is found', async () => {
  const wallet = await walletWith(network)
  const { txid } = network.main.pay((await wallet.receiveAddress()).address, 10_000)
  await wallet.refresh()
  // The boost reads the parent through `woc`, so the parent has to be there before the services go
  // silent.
  await vi.waitUntil(() => wallet.woc.hasTx(txid))
  const others = ['explorer', 'reader', 'fallback-reader', 'junglebus']
  // With the answer lost and the other services silent, nothing can tell whether the child went
  // out.
  network.fault('arc', { loseAnswer: true })
  for (const name of others) network.fault(name, { drop: true })
  await expect(wallet.boostTransaction(txid)).rejects.toThrow('It may have gone out all the same.')
  for (const name of ['arc', ...others]) network.fault(name, null)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('the user is told why a payment cannot be sped up', async () => {
  const wallet = await walletWith(network, 10_000)
  const mined = wallet.utxos[0]?.txid ?? ''
  await expect(wallet.boostTransaction(mined)).rejects.toThrow('no unconfirmed output this wallet can spend')
  const { address } = await wallet.receiveAddress()
  // This payment is unconfirmed and spendable, so it gets past the first check and fails only on
  // the fee.
  const { txid } = network.main.pay(address, 50)
  await wallet.refresh()
  await expect(wallet.boostTransaction(txid)).rejects.toThrow(/holds 50 satoshis, which is not enough to pay a \d+/)
  await fund(network, wallet)
})

test('the scripts of outputs are read; an output that does not exist has none', async () => {
  const wallet = await walletWith(network, 10_000)
  const { txid, vout } = wallet.utxos[0] ?? { txid: '', vout: 0 }
  // In order: no outpoint at all, which is left out; a dot, which becomes an underscore; an output
  // number that is too high; an unknown transaction.
  const found = await wallet.outputScripts(['abc', `${txid}.${vout}`, `${txid}_99`, `${'0'.repeat(64)}_0`])
  expect([...found.keys()]).toEqual([`${txid}_${vout}`, `${txid}_99`, `${'0'.repeat(64)}_0`])
  expect([...found.values()]).toEqual([
    { script: expect.stringMatching(/^76a914.{40}88ac$/), rawTx: expect.any(String) },
    { script: null, rawTx: expect.any(String) },
    { script: null, rawTx: null },
  ])
})
