// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { forgetWaitingPayments, readWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { clearNotices, useNotifications } from '#ui/notices/notices.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import { watchIncomingMoney } from './incoming-money.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  forgetWaitingPayments()
  clearNotices()
})

test('incoming money is announced once, and not looked for while the page is hidden or the wallet is locked', async () => {
  const taken = [{ txid: 'ab', vout: 1, satoshis: 5000, sender: 'bob@example.com', note: 'lunch' }]
  const facade = fakeFacade({
    pay: {
      waiting: [
        { messageId: '7', sender: IDENTITY.pub, token: { amount: 1200 } },
        { messageId: '8', sender: IDENTITY.pub, token: { amount: 49_999_000 }, isReturned: true },
      ],
    },
    paymail: { take: { taken, failed: [] } },
    app: { notifyNative: true },
  })
  const { result } = renderHook(useNotifications)
  // This is how a German phone writes 1,200. Everywhere else, the app would call that little more than one.
  const german = vi.spyOn(Number.prototype, 'toLocaleString').mockReturnValue('1.200')
  const stop = watchIncomingMoney(0)
  await act(() => vi.advanceTimersByTimeAsync(16 * 60_000))
  german.mockRestore()
  expect(result.current.notes.flatMap(({ title, body }) => [title, body])).toEqual([
    'Your money came back',
    '0.49999 BSV is waiting: open the wallet to take it',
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

test('if somebody invents thousands of payments, only a few are listed, but one from everybody else', async () => {
  const known = person('known')
  const cheat = person('cheat')
  const stranger = person('stranger')
  const from = ({ pub: sender }: typeof known, messageId: string) => ({ sender, messageId, token: { amount: 1_000 } })
  const invented = Array.from({ length: 5_000 }, (_, i) => from(cheat, `${i}`))
  fakeFacade({ pay: { waiting: [...invented, from(stranger, 'of a stranger'), from(known, 'of a friend')] } })
  const faces = [known, cheat].map(({ address: a }) => ({ a, n: 'Mira' }))
  const restore = useRequest(async () => Response.json({ faces }))
  const listed = await readWaitingPayments()
  restore()
  expect(listed?.slice(0, 3).map(({ messageId }) => messageId)).toEqual(['4999', 'of a friend', 'of a stranger'])
  expect(listed?.length).toBeLessThan(50)
})

test('payments that the chain has are listed before invented ones, the largest first', async () => {
  const from = (name: string, amount: number) => ({ sender: person(name).pub, messageId: name, token: { amount } })
  const real = (name: string, amount: number): WaitingPayment => ({ ...from(name, amount), isOnChain: true })
  const invented = Array.from({ length: 30 }, (_, i) => from(`cheat ${i}`, 90_000_000))
  const tiny = Array.from({ length: 19 }, (_, i) => real(`payer ${i}`, 1))
  const honest = real('honest', 1_000)
  const restore = useRequest(async () => Response.json({ faces: [] }))
  const listed = async (waiting: WaitingPayment[]) => {
    fakeFacade({ pay: { waiting } })
    return (await readWaitingPayments()) ?? []
  }
  const usual = await listed(invented)
  expect(await listed([...invented, ...tiny, honest])).toEqual([honest, ...tiny, ...usual])
  restore()
})

const line = (txid: string, more: Partial<ActivityEntry> = {}): ActivityEntry => ({
  txid,
  height: null,
  time: null,
  delta: 20_000_000,
  sent: 0,
  received: 20_000_000,
  kind: 'received',
  group: 'money',
  counterparty: null,
  ordinalsIn: 0,
  ordinalsOut: 0,
  what: 'Received',
  ...more,
})

test('money paid to an address is announced once, after a single look at the history', async () => {
  const taken = [{ txid: 'told', vout: 0, satoshis: 5000, sender: null, note: null }]
  let entries = [
    line('old', { time: 1 }),
    line('own', { sent: 1 }),
    line('sent', { kind: 'sent', delta: -900_000, sent: 900_000 }),
    line('named', { who: { name: 'Bo', address: null } }),
    line('told'),
    line('dust', { delta: 546 }),
  ]
  const facade = fakeFacade({
    pay: { waiting: [] },
    paymail: { take: { taken, failed: [] } },
    wallet: { activityPage: () => ({ entries, more: false, cursor: null }) },
    app: { notifyNative: true },
  })
  const holds = (totalSatoshis: number) => announce('quenrix:wallet-changed', sampleState({ totalSatoshis }))
  const { result } = renderHook(useNotifications)
  const titles = () => result.current.notes.map(({ title }) => title)
  let isReceiving = false
  const stop = watchIncomingMoney(100, () => isReceiving)
  await act(() => vi.advanceTimersByTimeAsync(16_000))
  // What the wallet already had when it was opened is not news.
  holds(100)
  await act(() => vi.advanceTimersByTimeAsync(4_000))
  expect(facade.argsOf('wallet.activityPage')).toHaveLength(0)
  for (const satoshis of [200, 300]) holds(satoshis)
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(titles()).toEqual(['5,000 sats paid to your paymail'])
  expect(facade.argsOf('wallet.activityPage')).toHaveLength(1)

  entries = [line('new'), ...entries]
  const page = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  holds(400)
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(titles()).toHaveLength(1)
  page.mockRestore()
  await act(() => vi.advanceTimersByTimeAsync(4_000))
  expect(result.current.pops[0]?.title).toBe('Received 0.2 BSV')
  // The screen with the address has already told the user.
  isReceiving = true
  entries = [line('at the counter', { delta: 5_000_000 }), ...entries]
  holds(500)
  // Even if the user leaves that screen at once, they are not told a second time.
  isReceiving = false
  await act(() => vi.advanceTimersByTimeAsync(4_000))
  expect(titles()[0]).toBe('Received 0.05 BSV')
  expect(result.current.pops[0]?.title).toBe('Received 0.2 BSV')
  // Spending is not news.
  holds(50)
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(facade.argsOf('wallet.activityPage')).toHaveLength(3)
  stop()
})
