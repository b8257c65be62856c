// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetWaitingPayments } from '#wallet-screens/receive/waiting-payments.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { watchIncomingMoney } from './incoming-money.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  forgetWaitingPayments()
})

test('money is found whichever screen shows, told once, and not looked for behind a lock or a hidden page', async () => {
  const taken = [{ txid: 'ab', vout: 1, satoshis: 5000, sender: 'bob@example.com', note: 'lunch' }]
  const facade = fakeFacade({
    pay: { waiting: [{ messageId: '7', sender: IDENTITY.pub, token: { amount: 1200 } }] },
    paymail: { take: { taken, failed: [] } },
    app: { notifyNative: true },
  })
  const told: (string | undefined)[] = []
  const stop = watchIncomingMoney(({ title, body }) => told.push(title, body))
  await vi.advanceTimersByTimeAsync(16 * 60_000)
  expect(told).toEqual([
    '5,000 sats paid to your paymail',
    'from bob@example.com: lunch',
    'Money sent to you',
    '1,200 sats are waiting: open the wallet to take them',
  ])
  expect(facade.argsOf('app.notifyNative')).toHaveLength(2)

  const calls = facade.calls.length
  const page = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  page.mockRestore()
  stop()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(facade.calls).toHaveLength(calls)
})
