/*
 * Drives a ReadingTracker through fake time and compares what it hands to its two listeners, one
 * for statuses and one for slow readings. Advancing the timers moves both the clock and the
 * ticker, while setting the system time moves the clock alone, which plays a phone that stops the
 * page. Tables at the end check the words for durations and rough counts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ReadingStatus } from '#common/types/reading.ts'
import { ReadingTracker, type SlowReading } from './tracker.ts'
import { roughStep, spokenDuration } from './words.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function tracked() {
  const told: (ReadingStatus | null)[] = []
  const slow: SlowReading[] = []
  const tracker = new ReadingTracker(
    (status) => told.push(status),
    (reading) => slow.push(reading),
  )
  return { tracker, told, slow }
}

test.each([
  ['new', 0],
  ['resync', 0],
  ['refresh', 1_500],
  ['auto', 4_000],
])('a reading of the kind %s shows after %i ms', (kind, after) => {
  const { tracker, told } = tracked()
  const reading = tracker.track(kind)
  reading.progress({ message: 'Coins' })
  // Goes to one millisecond before the limit: at 1,499 ms a 'refresh' is still hidden, and the
  // next millisecond shows it. For a limit of 0, time stands still here and the status is there at
  // once.
  vi.advanceTimersByTime(Math.max(0, after - 1))
  expect(tracker.current() === null).toBe(after > 0)
  vi.advanceTimersByTime(1)
  expect(tracker.current()).toMatchObject({ kind, message: 'Coins' })
  reading.end()
  vi.advanceTimersByTime(60_000)
  // A 'refresh' ends before the ticker has told of it, so `told` may be empty, hence the null. The
  // minute before this lets the note of a 'new' reading run out, and then no timer may be left.
  expect([told.at(-1) ?? null, tracker.current(), vi.getTimerCount()]).toEqual([null, null, 0])
})

test('the reading that makes progress is shown before one that waits', () => {
  const { tracker } = tracked()
  tracker.track('resync', 'First')
  // The first reading has made no progress, so this one goes before it and counts it as waiting. A
  // negative total becomes 0.
  tracker.track('resync', 'Second').progress({ message: 'Coins', done: 2, total: -1 })
  expect(tracker.current()).toEqual({
    kind: 'resync',
    label: 'Second',
    message: 'Coins',
    done: 2,
    total: 0,
    seconds: 0,
    waiting: 1,
  })
})

test('after a new wallet was read, the result is shown for some seconds', () => {
  const { tracker, told } = tracked()
  const good = tracker.track('new', 'Savings')
  // Without any progress, the time counts from the call of `track`.
  vi.advanceTimersByTime(75_000)
  good.end()
  expect(told.at(-1)).toMatchObject({ label: 'Savings', message: 'Read in 1 min 15 s', finished: true })
  vi.advanceTimersByTime(8_000)
  expect(told.at(-1)).toBe(null)

  tracker.track('new').end(new Error('The explorer is down.'))
  // A failure stays for 30 seconds, longer than the 8 of a success, and keeps the last message.
  vi.advanceTimersByTime(29_000)
  expect(told.at(-1)).toMatchObject({ failed: 'The explorer is down.', message: 'Starting' })
  vi.advanceTimersByTime(1_000)
  expect(told.at(-1)).toBe(null)
})

test('time in the background does not make a reading slow, and its end is reported even after a lock', () => {
  const { tracker, slow } = tracked()
  const reading = tracker.track('refresh')
  reading.progress({ message: 'Coins of 1,234 addresses' })
  vi.advanceTimersByTime(60_000)
  // The phone stops the page's timers in the background.
  vi.setSystemTime(Date.now() + 180_000)
  vi.advanceTimersByTime(60_000)
  expect(slow).toEqual([])
  vi.advanceTimersByTime(62_000)
  const step = 'Coins of 1k-5k addresses'
  expect(slow).toEqual([{ kind: 'refresh', at: 'still', step, seconds: 180 }])
  // The lock drops the job, but its handle still knows that it was slow. The late progress is
  // ignored, so the step stays, and the second `end` reports nothing more. The clock shows 362
  // seconds, less 180 paused: 182.
  tracker.clear()
  reading.progress({ message: 'Late' })
  reading.end()
  reading.end()
  expect(slow.slice(1)).toEqual([{ kind: 'refresh', at: 'done', step, seconds: 182, paused: 180 }])
})

test('progress after the end of a reading is ignored, and a listener that fails does not stop it', () => {
  const tracker = new ReadingTracker(() => {
    throw new Error('A screen is broken.')
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const reading = tracker.track('resync')
  reading.progress({ message: 'Coins' })
  // An update with the phase 'done' is skipped as a whole, so its message never shows.
  reading.progress({ message: 'Over', phase: 'done' })
  expect(tracker.current()?.message).toBe('Coins')
  reading.end()
  reading.progress({ message: 'Late' })
  expect(tracker.current()).toBe(null)
})

// Rounding comes before the choice of units, so 59.6 gives "1 min" and not "60 s".
test.each([
  [-3, '0 s'],
  [59.6, '1 min'],
  [75, '1 min 15 s'],
  [3_600, '1 h'],
  [3_660, '1 h 1 min'],
])('spokenDuration(%d) is %s', (seconds, words) => expect(spokenDuration(seconds)).toBe(words))

// A range starts at its lower bound: 50 is in 50-199. The commas right after digits belong to the
// match and vanish with it.
test.each([
  ['Reading 1,234 of 20000 coins', 'Reading 1k-5k of 20k+ coins'],
  ['Page 9, then 10, 50', 'Page 9 then 10-49 50-199'],
])('roughStep(%s) is %s', (step, rough) => expect(roughStep(step)).toBe(rough))
