/*
 * Checks how often the wallet advertises its message box and how many proofs it asks the explorer
 * for. The tests share one simulated chain, opened before the first and closed after the last.
 * Spies count the calls: `createAction` stands for attempts to advertise, `woc.bump` for questions
 * to the explorer. Faults set on the chain stay until they are cleared.
 */
import { PrivateKey, ProtoWallet, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { AdvertisingWallet } from '#chain/mailbox/advertise.ts'
import { proveAncestry } from '#chain/provenance/prove-ancestry.ts'
import type { Network } from '../../../network/open.ts'
import { phraseWallet } from '../holdings.testing.ts'
import { openChain, stranger, walletWith } from '../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('the app tries to advertise its message box once a day, and at once if the host is another one', async () => {
  const { wallet } = await phraseWallet()
  const keys = new ProtoWallet(new PrivateKey(7))
  // Each attempt fails here, so the calls count attempts and the recorded state is 'no-coins'.
  const createAction = vi.fn(async () => {
    throw new Error('Not enough money in this wallet.')
  })
  const appWallet: AdvertisingWallet = {
    getPublicKey: (args) => keys.getPublicKey(args),
    createSignature: (args) => keys.createSignature(args),
    createAction,
  }
  const save = vi.fn(async () => {})
  const look = (host: string, force = false) => wallet.advertiseMailboxDaily(host, appWallet, save, { force })
  expect(await look('https://box.example.com')).toEqual({ state: 'no-coins' })
  // Case and a trailing slash don't make another host, so the check made just before still counts.
  expect(await look('https://BOX.example.com/')).toBeNull()
  expect(createAction).toHaveBeenCalledTimes(1)
  await look('https://box.example.com', true)
  await look('https://other.example.com')
  expect(createAction).toHaveBeenCalledTimes(3)
  expect(wallet.mailboxAd()).toMatchObject({ host: 'https://other.example.com', state: 'no-coins' })
  // Moves the clock on by 86,400,000 ms, which is one day, so the same host is due again without
  // `force`.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 86_400_000)
  await look('https://other.example.com')
  clock.mockRestore()
  expect(createAction).toHaveBeenCalledTimes(4)
})

test('the proof of a payment takes two questions at most, however many payments before it wait for a block', async () => {
  const wallet = await walletWith(network, 100_000)
  const to = await stranger()
  const bump = vi.spyOn(wallet.woc, 'bump')
  const questions: number[] = []
  for (let i = 0; i < 4; i++) {
    const { txid } = await wallet.send({ to, satoshis: 1_000 + i })
    const tx = Transaction.fromHex(await wallet.woc.rawTx(txid))
    // Forgets the questions asked while sending, so that only those of `proveAncestry` count.
    bump.mockClear()
    await proveAncestry(tx, wallet.chainForProof())
    questions.push(bump.mock.calls.length)
  }
  // The first payment spends a mined coin: one question. Each later one asks about the payment
  // just before it and the mined coin; earlier payments are remembered as unmined, even by a new
  // `chainForProof`.
  expect(questions).toEqual([1, 2, 2, 2])
})

test('JungleBus proves the money of many small coins, and the explorer does if JungleBus fails, lies or says nothing', async () => {
  const wallet = await walletWith(network, ...Array(20).fill(1_000))
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 19_000 })
  const raw = await wallet.woc.rawTx(txid)
  const bump = vi.spyOn(wallet.woc, 'bump')
  const fromExplorer = async () => {
    bump.mockClear()
    // Parsing the raw transaction afresh drops the proofs attached by the run before.
    const tx = Transaction.fromHex(raw)
    await proveAncestry(tx, wallet.chainForProof())
    expect(tx.inputs.filter(({ sourceTransaction }) => sourceTransaction?.merklePath)).toHaveLength(20)
    return bump.mock.calls.length
  }
  // Of 20 proofs, the explorer gives the first 3 and JungleBus the other 17.
  expect(await fromExplorer()).toBe(3)
  for (const fault of [{ drop: true }, { mixUp: true }, { refuse: { status: 200 } }]) {
    network.fault('junglebus', fault)
    expect(await fromExplorer()).toBe(20)
  }
  network.fault('junglebus', null)
})
