// How long somebody who pays has to wait if the services take connections but never answer.
import { setImmediate as afterIo } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import type { Network } from '../../../../network/open.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { openChain, paidTo, stranger, twinOf, walletWith } from '../on-chain.testing.ts'

const SERVICES = ['explorer', 'arc', 'reader', 'fallback-reader', 'junglebus']

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
afterEach(() => {
  for (const name of SERVICES) network.fault(name, null)
  vi.useRealTimers()
})

/** The error's code, or "sent", and after how many seconds by the test's clock. */
async function outcomeOf(work: Promise<unknown>): Promise<{ end: unknown; seconds: number }> {
  let end: unknown
  work.then(
    () => {
      end = 'sent'
    },
    (error) => {
      end = error.code ?? error
    },
  )
  let seconds = 0
  while (end === undefined && seconds < 300) {
    await vi.advanceTimersByTimeAsync(1_000)
    for (let turn = 0; turn < 20; turn++) await afterIo()
    seconds++
  }
  return { end, seconds }
}

/** Silences these services. From here on, the test's clock only moves while `outcomeOf` waits. */
function beSilent(names: readonly string[]): void {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  for (const name of names) network.fault(name, { silence: true })
}

const WAYS: readonly [string, (wallet: MasterWallet, to: string) => Promise<unknown>][] = [
  ['one coin', (wallet, to) => wallet.send({ to, satoshis: 5_000 })],
  ['all coins', (wallet, to) => wallet.send({ to, sweep: true })],
]

test.each(WAYS)('if no service answers, a payment of %s counts as open within a minute', async (_, pay) => {
  const wallet = await walletWith(network, 20_000, 30_000)
  const to = await stranger()
  await wallet.woc.rawTxsBulk(wallet.utxos.map(({ txid }) => txid))
  beSilent(SERVICES)
  for (let time = 0; time < 2; time++) {
    const { end, seconds } = await outcomeOf(pay(wallet, to))
    expect(end).toBe('outcome-unknown')
    expect(seconds).toBeLessThan(60)
    expect(wallet.state().unsure).toMatchObject([{ to }])
  }
  for (const name of SERVICES) network.fault(name, null)
  expect((await outcomeOf(pay(wallet, to))).end).toBe('sent')
  expect(paidTo(network, to)).toBeGreaterThanOrEqual(5_000)
})

test('if no service answers, each payment is reported as open within a minute, however many are open already', async () => {
  const wallet = await walletWith(network, 20_000, 20_000, 20_000, 20_000)
  const payees = await Promise.all([stranger(), stranger(), stranger(), stranger()])
  await wallet.woc.rawTxsBulk(wallet.utxos.map(({ txid }) => txid))
  beSilent(SERVICES)
  for (const to of payees) {
    const { end, seconds } = await outcomeOf(wallet.send({ to, satoshis: 5_000 }))
    expect(end).toBe('outcome-unknown')
    expect(seconds).toBeLessThan(60)
  }
})

test('one service that answers is enough, and nobody waits long for the others', async () => {
  const wallet = await walletWith(network, ...Array.from({ length: 30 }, () => 2_000))
  wallet.woc.forgetTxs(wallet.utxos.map(({ txid }) => txid))
  const to = await stranger()
  beSilent(['explorer', 'arc', 'reader'])
  const { end, seconds } = await outcomeOf(wallet.send({ to, satoshis: 50_000 }))
  expect([end, paidTo(network, to)]).toEqual(['sent', 50_000])
  expect(seconds).toBeLessThan(60)
})

test('a silent explorer neither delays payments nor lets a second phone make the same one again', async () => {
  const wallet = await walletWith(network, 20_000, 30_000)
  const other = twinOf(wallet)
  await other.woc.rawTxsBulk(other.utxos.map(({ txid }) => txid))
  const to = await stranger()
  await wallet.send({ to, satoshis: 5_000 })
  beSilent(['explorer'])
  await outcomeOf(other.refresh())
  expect(await outcomeOf(other.send({ to, satoshis: 5_000 }))).toMatchObject({ end: 'refused' })
  const { end, seconds } = await outcomeOf(other.send({ to, satoshis: 6_000 }))
  expect([end, paidTo(network, to)]).toEqual(['sent', 11_000])
  expect(seconds).toBeLessThan(5)
})
