// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { whilePaying } from '#common/paying/paying-now.ts'
import { OnItsWay } from './on-its-way.tsx'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promise callbacks run between timers, and `act` applies the
 * resulting React updates before the next check.
 */
const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))

test('a screen that is opened later also says that payments are on their way, until all have succeeded or failed', async () => {
  let refuse = () => {}
  let finish = () => {}
  const refused = new Promise<void>((_, reject) => {
    refuse = () => reject(new Error('refused'))
  })
  const finished = new Promise<void>((resolve) => {
    finish = resolve
  })
  // `allSettled` handles the rejection from the start, so the refused payment does not surface as
  // an unhandled error.
  const payments = Promise.allSettled([whilePaying(() => refused), whilePaying(() => finished)])
  await pass(1_000)
  render(<OnItsWay />)
  expect(screen.queryByRole('status')).toBeNull()
  // 1,000 + 4,000 ms gives "5 s", although the component was mounted only 4 s ago: the count
  // starts with the payment.
  await pass(4_000)
  expect(screen.getByRole('status').textContent).toBe('On its way to the network… 5 s')

  // The second payment is still pending, so the status has to stay.
  await act(async () => refuse())
  expect(screen.getByRole('status')).toBeTruthy()
  await act(async () => finish())
  expect(screen.queryByRole('status')).toBeNull()
  expect((await payments).map(({ status }) => status)).toEqual(['rejected', 'fulfilled'])
})
