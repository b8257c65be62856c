// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import type { CoverAnswer } from '#common/types/cover.ts'
import type { ChainsGroup } from '#common/types/facade-services.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { CoverRequestHost } from './cover-request-host.tsx'

/**
 * The host accepts `cover-` plus 24 characters from 0-9 and a-f, so these two ids pass where
 * `cover-me` does not.
 */
const first = `cover-${'a'.repeat(24)}`
const second = `cover-${'b'.repeat(24)}`

let answers: CoverAnswer[] = []
const hear = ({ data }: MessageEvent) => {
  // Questions travel through the same window as the answers. They carry `quenrixCoverAsk` instead,
  // so this check keeps them out of the list.
  if (data.quenrixCover) answers.push(data)
}
let restore = () => {}
beforeEach(() => {
  answers = []
  window.addEventListener('message', hear)
  restore = useRequest(async () => new Response('{}', { status: 503 }))
})
// One test ends with its timers still faked, so the real ones are put back here for the next test.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  window.removeEventListener('message', hear)
  restore()
})

/**
 * Posts a question as the page does. The event is made by hand, since happy-dom's `postMessage` names another source.
 */
const ask = (id: string, more = {}) =>
  window.dispatchEvent(
    new MessageEvent('message', { data: { quenrixCoverAsk: id, needSats: 5, what: 'x', ...more }, source: window }),
  )

test('only one payment at a time can ask for missing BSV, and a lock answers it with no', async () => {
  // Neither promise settles, so the dialog can't finish by itself and the first question is still
  // open when the second arrives.
  fakeFacade({ chains: { accounts: () => new Promise(() => {}), balances: () => new Promise(() => {}) } })
  const { unmount } = render(<CoverRequestHost />)
  await act(async () => {
    // Three questions give two answers: the malformed id is ignored without even a no.
    ask('cover-me')
    ask(first)
    ask(second)
  })
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  expect(answers).toEqual([
    { quenrixCover: first, ack: true },
    { quenrixCover: second, covered: false },
  ])
  // Unmounting stands for the lock. The host's effect cleanup then answers the question that is
  // still open.
  unmount()
  await vi.waitFor(() => expect(answers.at(-1)).toEqual({ quenrixCover: first, covered: false }))
})

test('a wallet without other coins cannot cover anything', async () => {
  fakeFacade({ chains: { accounts: new Error('No phrase.'), balances: new Error('No phrase.') } })
  render(<CoverRequestHost />)
  // Nobody presses a button here, so the no has to come from the dialog giving up by itself.
  await act(async () => ask(first))
  await vi.waitFor(() => expect(answers.at(-1)).toEqual({ quenrixCover: first, covered: false }))
})

test('a payment does not wait long for chains that are silent', async () => {
  vi.useFakeTimers()
  fakeFacade({ chains: { accounts: { sourceId: 'a' } as never, balances: () => new Promise(() => {}) } })
  render(<CoverRequestHost />)
  await act(async () => ask(first))
  // Twenty seconds pass at once on the fake clock, more than the dialog is allowed to wait for the
  // silent balances.
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  vi.useRealTimers()
  await vi.waitFor(() => expect(answers.at(-1)).toEqual({ quenrixCover: first, covered: false }), 2_000)
})

test('a coin that can pay is offered though another chain is silent', async () => {
  // The 503 responder is taken away first, and the new undo function goes into the same variable,
  // so `afterEach` calls the current one.
  restore()
  restore = useRequest(async (url) =>
    url.includes('/pay/assets')
      ? Response.json({ pay_in: [{ asset: 'SOL', available: true }], limits: { min_sat: 10_000 } })
      : new Response('{}', { status: 503 }),
  )
  vi.useFakeTimers()
  // The balance of 2 SOL is told through the callback while the promise stays pending. The button
  // can therefore only come from the early report, not from a finished result.
  const balances: ChainsGroup['balances'] = (tell) => {
    tell?.('sol', '2')
    return new Promise(() => {})
  }
  fakeFacade({ chains: { accounts: { sourceId: 'a', sol: 's' } as never, balances } })
  render(<CoverRequestHost />)
  await act(async () => ask(first))
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  expect(screen.getByRole('button', { name: /Solana/ })).toBeTruthy()
})
