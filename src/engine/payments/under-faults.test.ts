/*
 * Drives one wallet through sixty randomly picked steps while the services around it lose answers,
 * drop requests or lag. Each payment goes to a new address, and `expected` notes what that address
 * must hold, judging by what the wallet reported. Once the faults are cleared, the ledger must
 * agree with these notes. After a block, an hour on the clock and a full refresh, the wallet's own
 * coins must agree with it too.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { codeOf } from '#common/errors.ts'
import type { Network } from '../../../network/open.ts'
import type { Faults } from '../../../network/service.ts'
import { chance } from '../holdings.testing.ts'
import { inWallet, onLedger, openChain, paidTo, stranger, walletWith } from './on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
  // Only `Date` is faked, so the test can move the clock by hand while real timers still fire and
  // waits come to an end.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterAll(() => {
  vi.useRealTimers()
  return network.close()
})

const TROUBLE: [name: string, faults: Faults][] = [
  ['arc', { loseAnswer: true, times: 1 }],
  ['arc', { loseAnswer: true, times: 4 }],
  ['arc', { drop: true, times: 3 }],
  ['arc', { refuse: { status: 500 }, times: 2 }],
  ['arc', { txStatus: 'MINED_IN_STALE_BLOCK', times: 2 }],
  ['reader', { loseAnswer: true, times: 2 }],
  ['reader', { drop: true, times: 3 }],
  ['fallback-reader', { drop: true, times: 2 }],
  ['explorer', { lag: 30_000 }],
  ['explorer', { loseAnswer: true, only: '/tx/raw', times: 2 }],
  // The explorer does not say whether a payment arrived.
  ['explorer', { drop: true, only: '/tx/', times: 6 }],
]

/**
 * The seed decides which steps run and with which amounts, so setting `SEED` runs just the seed
 * that failed.
 */
const seeds = process.env.SEED ? [Number(process.env.SEED)] : [1, 2, 3]

test.each(seeds)('through all kinds of trouble every payment is made once: seed %i', async (seed) => {
  const next = chance(seed)
  const wallet = await walletWith(network, 40_000, 70_000, 200_000)
  const lockTo = (address: string) => toHex(network.main.lockOf(address))
  const expected = new Map<string, number>()

  /** Sends the same payment until the outcome is certain; returns whether it was paid. */
  const untilSure = async (send: () => Promise<unknown>): Promise<boolean> => {
    // Has no limit: it ends when a send succeeds or fails with any code but `outcome-unknown`.
    for (let tries = 1; ; tries++) {
      try {
        await send()
        return true
      } catch (error) {
        if (codeOf(error) !== 'outcome-unknown') return false
      }
      // Only one of two payments with the same coin gets into a block. Until then, nobody knows which.
      if (tries % 5 === 0) network.main.mine()
    }
  }
  const pay = async (satoshis: number) => {
    // With a new payee for each payment, one that is made twice shows up as a double amount: 1,600
    // instead of 800.
    const to = await stranger()
    const scripts = next(3) === 0
    const paid = await untilSure(() =>
      scripts ? wallet.sendToScripts([{ lockingScript: lockTo(to), satoshis }]) : wallet.send({ to, satoshis }),
    )
    // A certain failure expects 0, so a payment that was reported as failed but went out is caught
    // too.
    expected.set(to, paid ? satoshis : 0)
  }
  const steps = [
    () => pay(500 + next(5_000)),
    () => Promise.all([pay(300 + next(900)), pay(300 + next(900)), pay(300 + next(900))]),
    async () => {
      const payees = await Promise.all([stranger(), stranger(), stranger()])
      const payments = payees.map((to) => [{ lockingScript: lockTo(to), satoshis: 400 }])
      // If no coins could be made for these payments, all of them fail, and nobody is paid.
      const { results } = await wallet.payMany(payments).catch(() => ({ results: [] }))
      for (const [i, to] of payees.entries()) expected.set(to, 'txid' in (results[i] ?? {}) ? 400 : 0)
    },
    async () => {
      const { address } = await wallet.receiveAddress()
      network.main.pay(address, 1_000 + next(20_000))
    },
    async () => void network.main.mine(),
    () => wallet.refresh(undefined, undefined, { background: next(2) === 0 }),
    async () => network.fault(...(TROUBLE[next(TROUBLE.length)] ?? ['arc', {}])),
    async () => network.fault('explorer', null),
    async () => void vi.setSystemTime(Date.now() + 60_000 * next(4)),
  ]
  for (let n = 0; n < 60; n++) await steps[next(steps.length)]?.()

  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  for (const [to, satoshis] of expected) expect([to, paidTo(network, to)]).toEqual([to, satoshis])
  // If nearly all payments failed, the zeros above would match and prove little. At least six must
  // have arrived.
  expect([...expected.values()].filter((satoshis) => satoshis > 0).length).toBeGreaterThan(5)
  network.main.mine()
  vi.setSystemTime(Date.now() + 60 * 60_000)
  await wallet.checkOurPays(300)
  await wallet.refresh(undefined, undefined, { full: true })
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // A coin still reserved here would be kept from later payments, and `paymentsThrough` would go
  // on waiting for it.
  expect(wallet.busyCoins.size).toBe(0)
})
