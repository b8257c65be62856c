// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { useNotifications } from '#ui/notices/notices.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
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
  const { result } = renderHook(useNotifications)
  const stop = watchIncomingMoney()
  await act(() => vi.advanceTimersByTimeAsync(16 * 60_000))
  expect(result.current.notes.flatMap(({ title, body }) => [title, body])).toEqual([
    'Money sent to you',
    '1,200 sats are waiting: open the wallet to take them',
    '5,000 sats paid to your paymail',
    'from bob@example.com: lunch',
  ])
  const calls = facade.calls.length
  const page = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  page.mockRestore()
  stop()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(facade.calls).toHaveLength(calls)
})
