import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../network/open.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openChain, paidTo, stranger, walletWith } from './on-chain.testing.ts'

let network: Network
/** The hosts in `by` refuse transactions that contain one of these texts, although the explorers list them. */
let untaken: { texts: string[]; by: string[] }
/** How often the broadcaster was handed a payment that it does not take. */
let questions = 0
let putBack: () => void
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(() => {
  untaken = { texts: [], by: [] }
  questions = 0
  putBack = useRequest(async (url, init) => {
    const { body } = init ?? {}
    const isUntaken = typeof body === 'string' && untaken.texts.some((text) => body.includes(text))
    if (!isUntaken || !untaken.by.some((host) => url.startsWith(host))) return fetch(url, init)
    if (url.endsWith('/api/relay')) return Response.json({ results: [{ ok: false, why: '25: Missing inputs' }] })
    if (!url.endsWith('/v1/tx'))
      return new Response('unexpected response code 500: 25: Missing inputs', { status: 400 })
    questions++
    // The request itself succeeds here: only the empty txid and the orphan status show that the
    // payment was not taken.
    return Response.json({ txid: '', txStatus: 'SEEN_IN_ORPHAN_MEMPOOL' })
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

/**
 * A function, because `openChain` changes the hosts in `beforeAll`, after this line has run.
 */
const everywhere = () => [hosts.arc, hosts.reader, hosts.fallbackReader, `${hosts.explorer}/v1/bsv/main/tx/raw`]

/**
 * A stranger pays the wallet. Once the returned function is called, the hosts in `by` take neither that payment nor any
 * payment that spends it.
 */
async function payFromOutside(wallet: MasterWallet, satoshis: number): Promise<(by: string[]) => void> {
  const { txid, raw } = network.main.pay((await wallet.receiveAddress()).address, satoshis)
  await wallet.refresh()
  // Inputs hold the txid with its bytes reversed: `a1b2` becomes `b2a1`. This text finds the
  // payments that spend the coin, and the raw hex finds the stranger's own.
  const inInputs = txid.match(/../g)?.reverse().join('') ?? ''
  return (by) => {
    untaken = { texts: [toHex(raw), inInputs], by }
  }
}

test.each([
  ['a sum', { satoshis: 45_000 }],
  ['everything', { sweep: true }],
])('a payment of %s goes out even if the wallet lists money that no miner takes', async (_, what) => {
  const wallet = await walletWith(network, 30_000, 25_000)
  const lose = await payFromOutside(wallet, 500_000)
  lose(everywhere())
  const to = await stranger()
  const { inputsUsed, satoshisSent } = await wallet.send({ to, ...what })
  // Without the 500,000, both a sum of 45,000 and a sweep need the 30,000 and the 25,000 coin,
  // hence two inputs.
  expect([inputsUsed, paidTo(network, to)]).toEqual([2, satoshisSent])
})

test('a payment is not slower if strangers have sent much that no miner takes', async () => {
  const wallet = await walletWith(network, 30_000, 25_000)
  const { address } = await wallet.receiveAddress()
  const sent = [500_000, 510_000, 520_000, 530_000].map((satoshis) => network.main.pay(address, satoshis))
  await wallet.refresh()
  untaken = { texts: sent.map(({ raw }) => toHex(raw)), by: everywhere() }
  const { inputsUsed } = await wallet.send({ to: await stranger(), satoshis: 45_000 })
  // One question is enough: after the first refusal the other new coins are left out unasked,
  // since 55,000 still covers 45,000.
  expect([inputsUsed, questions]).toEqual([2, 1])
})

test('money can be spent even if one miner has not heard of it yet', async () => {
  const wallet = await walletWith(network, 30_000, 25_000)
  const lose = await payFromOutside(wallet, 500_000)
  lose([hosts.arc])
  const { inputsUsed } = await wallet.send({ to: await stranger(), sweep: true })
  // All three coins are spent, so a refusal by ARC alone must not rule money out.
  expect(inputsUsed).toBe(3)
})

test('a payment that was given up is not repeated with other coins while it could still go out', async () => {
  // Only `Date` is faked, so that real timers and requests keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 30_000, 25_000)
  const lose = await payFromOutside(wallet, 500_000)
  const to = await stranger()
  const { txid } = await wallet.send({ to, satoshis: 45_000 })
  network.main.drop(txid)
  vi.setSystemTime(Date.now() + 9 * 60_000)
  expect(await wallet.checkOurPays()).toMatchObject({ forgotten: 1 })
  await wallet.refresh()
  lose(everywhere())
  // The coins of a payment that was given up are not doubted, so the second try does not switch to
  // the 30,000 and 25,000 coins. If it did, both payments could go out and the payee could get
  // 90,000.
  await expect(wallet.send({ to, satoshis: 45_000 })).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(paidTo(network, to)).toBe(0)
})
