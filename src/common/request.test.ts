/*
 * Checks with a fake `fetch` that a time limit ends in a timeout message, both before an answer
 * begins and while its body is read.
 */
import { expect, test, vi } from 'vitest'
import { deadline } from './clock.ts'
import { request } from './request.ts'

/** What Safari says whenever a request, or its answer, is aborted. */
const abortedIn = (signal?: AbortSignal | null) =>
  new Promise<never>((_, reject) => {
    signal?.addEventListener('abort', () => reject(new DOMException('Fetch is aborted', 'AbortError')))
  })

test('a request that took too long says so, also in Safari, which only says that it was aborted', async () => {
  vi.spyOn(globalThis, 'fetch').mockImplementation((_, { signal } = {}) => abortedIn(signal))
  await expect(request('https://tea.example/', {}, 1)).rejects.toThrow('The request timed out.')
})

test('so does an answer that begins and then stops', async () => {
  // The answer arrives at once, but its own `text` hides that of `Response` and waits for the
  // abort. `request` adds no limit here, because the call brings a signal.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_, { signal } = {}) =>
    Object.assign(new Response('{'), { text: () => abortedIn(signal) }),
  )
  const answer = await request('https://tea.example/', { signal: deadline(1) })
  await expect(answer.text()).rejects.toThrow('The request timed out.')
})
