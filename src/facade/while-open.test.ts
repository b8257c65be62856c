/*
 * Runs startWork on a faked clock and checks what happens by itself while a wallet is open, and
 * that ending it stops this. Before each test, a wallet from phraseWallet becomes session.engine,
 * with its mailbox call and the page's log replaced by mocks. The tests move the clock by hand,
 * and call the function that startWork returned where a user would lock the wallet.
 */
import '../../test/page-in-node.ts'
import { Transaction } from '@bsv/sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { underWay } from '#chains/evm/under-way.ts'
import { useRequest } from '#common/request.ts'
import { phraseWallet } from '#engine/holdings.testing.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { session } from './session.ts'
import { startWork } from './while-open.ts'

let wallet: MasterWallet
beforeEach(async () => {
  vi.useFakeTimers()
  wallet = (await phraseWallet()).wallet
  wallet.peek = async () => false
  wallet.setBookStore = () => {}
  wallet.advertiseMailboxDaily = vi.fn(async () => ({ state: 'not-taken' as const, reason: 'no host' }))
  window.reportToLog = vi.fn()
  session.engine = wallet
})
afterEach(() => {
  session.engine = null
  vi.useRealTimers()
})

test('the message box is advertised two minutes after the unlocking', async () => {
  const stop = startWork(wallet)
  // The two steps lie on either side of the 120-second mark: no call yet at 119 seconds, exactly
  // one at 121.
  await vi.advanceTimersByTimeAsync(119_000)
  expect(wallet.advertiseMailboxDaily).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2_000)
  expect(wallet.advertiseMailboxDaily).toHaveBeenCalledTimes(1)
  expect(window.reportToLog).toHaveBeenCalledWith('mail: advertisement', 'not-taken: no host')
  stop()
})

test('a wallet that is locked within two minutes does not advertise its message box, and sends nothing', async () => {
  startWork(wallet)()
  await expect(wallet.broadcastTx(new Transaction())).rejects.toThrow('The wallet is locked.')
  await vi.advanceTimersByTimeAsync(130_000)
  expect(wallet.advertiseMailboxDaily).not.toHaveBeenCalled()
})

test('an ETH payment that was in no block when the app was closed is sent again, until the wallet is locked', async () => {
  let handed = 0
  const restore = useRequest(async (_, init) => {
    const isPayment = String(init?.body).includes('eth_sendRawTransaction')
    if (isPayment) handed++
    return Response.json({ result: isPayment ? '0xhash' : '0x0' })
  })
  const payment = { network: 'Ethereum', from: '0xown', payee: '0xthem', raw: '0xraw', hash: '0xhash' }
  underWay.add({ ...payment, nonce: '0', coins: '1', usdc: '0', at: Date.now() })
  const stop = startWork(wallet)
  await vi.advanceTimersByTimeAsync(16_000)
  stop()
  // Read after stop(), so a single resend in the following minute makes the last comparison fail.
  const before = handed
  await vi.advanceTimersByTimeAsync(60_000)
  restore()
  // Without this check, the test would also pass if nothing had ever been sent, because 0 equals
  // 0.
  expect(before).toBeGreaterThan(0)
  expect(handed).toBe(before)
})
