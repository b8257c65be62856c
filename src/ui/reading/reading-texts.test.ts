/*
 * Checks the banner's title and detail together for a range of statuses, then the clock and the
 * percentages at their limits.
 */
import { expect, test } from 'vitest'
import type { ReadingStatus } from '#common/types/reading.ts'
import { percentOf, readingClock, readingDetail, readingTitle } from './reading-texts.ts'

/**
 * A running refresh that has told nothing yet; each case overrides only the fields it names.
 */
const now: ReadingStatus = { kind: 'refresh', label: '', message: '', done: 0, total: 0, seconds: 0, waiting: 0 }

// Two cases have `waiting: 2`, but only the running one mentions it in its detail.
test.each<[Partial<ReadingStatus>, string, string]>([
  [{}, 'Refreshing your wallet', 'Starting'],
  [{ kind: 'new', label: 'Yours', message: 'Asking' }, 'Reading your new wallet: Yours', 'Asking'],
  [{ kind: 'rescan', label: 'Yours' }, 'Reading your wallet: Yours', 'Starting'],
  [{ kind: 'auto', message: 'Asking', waiting: 2 }, 'Money moved: updating your wallet', 'Asking · 2 more after this'],
  [{ kind: 'new', finished: true, message: 'Read in 9 s', waiting: 2 }, 'Your new wallet is ready', 'Read in 9 s'],
  [{ kind: 'new', label: '3 wallets' }, 'Reading your 3 wallets', 'Starting'],
  [{ kind: 'new', label: '3 wallets', finished: true }, 'Your 3 wallets are ready', 'Starting'],
  [
    { kind: 'new', failed: 'The network answered 503.' },
    "Couldn't finish reading your wallet",
    'The network answered 503. Resync tries again.',
  ],
])('%o says "%s"', (change, title, detail) => {
  const reading = { ...now, ...change }
  expect([readingTitle(reading), readingDetail(reading)]).toEqual([title, detail])
})

test('the progress of a read is shown in minutes, seconds and percent', () => {
  expect([0, 65.7, 600].map(readingClock)).toEqual(['0:00', '1:05', '10:00'])
  // 1 of 1000 rounds to 0 and is lifted to the least value, 1 or 3; 9 of 3 would be 300 and is
  // capped.
  expect([percentOf(1, 1000, 1), percentOf(1, 1000, 3), percentOf(9, 3, 1), percentOf(5, 0, 1)]).toEqual([
    1,
    3,
    100,
    undefined,
  ])
})
