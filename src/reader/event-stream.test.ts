// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { listenToEvents } from './event-stream.ts'

test('events are asked for as soon as the connection is back, even after a long time without one', async () => {
  vi.useFakeTimers()
  const ask = vi.fn(async (): Promise<Response> => {
    throw new TypeError('Failed to fetch')
  })
  const askAsBefore = useRequest(ask)
  const stream = listenToEvents(() => 'https://reader.example/events', { event: () => {} })
  onTestFinished(() => {
    stream.close()
    askAsBefore()
    vi.useRealTimers()
  })
  await vi.advanceTimersByTimeAsync(120_000)
  const before = ask.mock.calls.length
  dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(0)
  expect(ask).toHaveBeenCalledTimes(before + 1)
})

test('however often a connection is renewed, the next one follows after a second', async () => {
  vi.useFakeTimers()
  const ask = vi.fn(
    (_: string, init?: RequestInit) =>
      new Promise<Response>((_, reject) => {
        init?.signal?.addEventListener('abort', reject)
      }),
  )
  const askAsBefore = useRequest(ask)
  const stream = listenToEvents(() => 'https://reader.example/events', { event: () => {} })
  onTestFinished(() => {
    stream.close()
    askAsBefore()
    vi.useRealTimers()
  })
  for (const times of [1, 2, 3, 4]) {
    await vi.advanceTimersByTimeAsync(1_000)
    expect(ask).toHaveBeenCalledTimes(times)
    stream.renew()
  }
})
