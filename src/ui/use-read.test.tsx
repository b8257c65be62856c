// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { InSight } from './page/in-sight.ts'
import { useRead } from './use-read.ts'

/** A service that answers when the test says so. */
function slowService() {
  const asked: { question: string; answer: (data: string[]) => void; fail: (why: string | Error) => void }[] = []
  const read = (question: string) =>
    new Promise<string[]>((resolve, reject) => {
      asked.push({ question, answer: resolve, fail: (why) => reject(why instanceof Error ? why : new Error(why)) })
    })
  return { asked, read }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a new question clears the old answer, and answers that come late are dropped', async () => {
  const { asked, read } = slowService()
  const { result, rerender } = renderHook(({ question }) => useRead(question, read), {
    initialProps: { question: 'alice' },
  })
  expect(result.current.state).toBe('loading')
  rerender({ question: 'bob' })
  await act(async () => asked[1]?.answer(['of bob']))
  await act(async () => asked[0]?.answer(['of alice']))
  expect(result.current).toMatchObject({ state: 'there', data: ['of bob'], reading: false })

  rerender({ question: 'carol' })
  expect(result.current).toMatchObject({ state: 'loading', data: undefined })
  await act(async () => asked[2]?.answer([]))
  expect(result.current.state).toBe('empty')
})

test('if the first read fails, its error is shown; if a later one fails, the data stays', async () => {
  const { asked, read } = slowService()
  const { result } = renderHook(() => useRead('alice', read, { every: 5000 }))
  await act(async () => asked[0]?.fail('No network.'))
  expect(result.current).toMatchObject({ state: 'failed', error: 'No network.' })
  act(() => result.current.again())
  expect(result.current.reading).toBe(true)
  await act(async () => asked[1]?.answer(['a coin']))
  expect(result.current).toMatchObject({ state: 'there', error: null })

  await act(async () => vi.advanceTimersByTime(5000))
  await act(async () => asked[2]?.fail('No network.'))
  expect(result.current).toMatchObject({ state: 'there', data: ['a coin'], error: 'No network.' })
  expect(asked).toHaveLength(3)
})

test('an app behind others does not read again until somebody sees it', async () => {
  const { asked, read } = slowService()
  let isInSight = true
  const { rerender } = renderHook(() => useRead('alice', read, { every: 5000 }), {
    wrapper: ({ children }) => <InSight value={isInSight}>{children}</InSight>,
  })
  const show = (shown: boolean) => {
    isInSight = shown
    rerender()
  }
  await act(async () => asked[0]?.answer(['a coin']))
  show(false)
  await act(async () => vi.advanceTimersByTime(60_000))
  expect(asked).toHaveLength(1)
  await act(async () => show(true))
  expect(asked).toHaveLength(2)

  // If it was only gone for a moment, nothing is read before it is due.
  await act(async () => asked[1]?.answer(['a coin']))
  for (const shown of [false, true]) await act(async () => show(shown))
  expect(asked).toHaveLength(2)
  await act(async () => vi.advanceTimersByTime(5000))
  expect(asked).toHaveLength(3)

  // A network that came back in the meantime ends an error at once.
  await act(async () => asked[2]?.fail('No network.'))
  await act(async () => show(false))
  act(() => void window.dispatchEvent(new Event('online')))
  expect(asked).toHaveLength(3)
  await act(async () => show(true))
  expect(asked).toHaveLength(4)
})

test('a failed read is repeated once the connection is back, but not after a refusal', async () => {
  const { asked, read } = slowService()
  const { result } = renderHook(() => useRead('alice', read))
  await act(async () => asked[0]?.fail('No network.'))
  act(() => void window.dispatchEvent(new Event('online')))
  // The error stays in sight during the next try.
  expect(result.current).toMatchObject({ state: 'failed', reading: true })
  await act(async () => asked[1]?.fail('No network.'))
  await act(async () => vi.advanceTimersByTime(30_000))
  await act(async () => asked[2]?.fail(new Failure('refused', 'Not for you.')))
  await act(async () => vi.advanceTimersByTime(300_000))
  expect(asked).toHaveLength(3)
})
