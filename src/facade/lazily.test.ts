// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { isUnpaid } from '#common/errors.ts'
import { lazily, loadAhead } from './lazily.ts'

/**
 * Checks what callers see when a lazily loaded module cannot be fetched: a failure that counts as
 * unpaid, and a second attempt at loading ahead. The loaders in both tests reject with this one
 * error.
 */
const NO_LINE = new TypeError('Failed to fetch dynamically imported module: https://quenrix.example/assets/tea.js')

test('if the code of a payment does not load, it is certain that nothing was paid', async () => {
  const group = lazily(['pay'], async (): Promise<{ pay: () => Promise<true> }> => {
    throw NO_LINE
  })
  const failure = await group.pay().catch((error: unknown) => error)
  expect(isUnpaid(failure)).toBe(true)
  expect(String(failure)).toMatch(/did not load\. Check the connection/)
})

test('code that could not be loaded in advance is loaded once the connection is back', async () => {
  const load = vi.fn(async () => ({ words: async () => 'tea' })).mockRejectedValueOnce(NO_LINE)
  // The loader from the test above is still in the shared list and rejects first, which must not
  // keep `load` from being called.
  lazily(['words'], load)
  await loadAhead()
  expect(load).toHaveBeenCalledTimes(1)
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2))
})
