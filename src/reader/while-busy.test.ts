/*
 * Checks that retryWhileBusy treats differently worded connection errors as passing: the first try
 * rejects, the second succeeds.
 */
import { expect, test, vi } from 'vitest'
import { shortenPauses } from '#common/clock.ts'
import { retryWhileBusy } from './while-busy.ts'

test.each(['Failed to fetch', 'Load failed', 'NetworkError when attempting to fetch resource.'])(
  'after a lost connection ("%s"), the reader is asked again',
  async (words) => {
    // Otherwise the retry would first wait 2.5 seconds.
    shortenPauses(0)
    const ask = vi.fn(async () => 'a card').mockRejectedValueOnce(new TypeError(words))
    expect(await retryWhileBusy(ask)).toBe('a card')
  },
)
