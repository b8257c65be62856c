/*
 * Checks the sums and chart lines made from daily numbers, and how failures are matched to apps.
 * The helpers build apps with the same value every day, so the expected sums can be worked out by
 * hand.
 */
import { expect, test } from 'vitest'
import type { AppSeries } from './answers.ts'
import { allBefore, appLines, farAhead, sumBefore, troublesOf } from './numbers.ts'

const days = (count: number, value: number) => Array.from({ length: count }, () => value)
const app = (id: string, value: number, length = 90): AppSeries => ({
  id,
  tx: days(length, value),
  people: days(length, 1),
  total: value * length,
  peopleIn: { '7': 1, '30': 1, '90': 1 },
})
const nameOf = (id: string) => id.toUpperCase()

test('up to seven apps have a line of their own, and all others share one', () => {
  const seven = 'abcdefg'.split('').map((id) => app(id, 2))
  expect(appLines({ apps: seven }, 'tx', 7, nameOf)).toHaveLength(7)
  // App "i" has only five days, so the last two places have no value from it and count as 0: 3 + 4
  // = 7 five times, then 3 twice.
  const nine = appLines({ apps: [...seven, app('h', 3), app('i', 4, 5)] }, 'tx', 7, nameOf)
  expect(nine.at(-1)).toMatchObject({ name: 'Everything else (2)', values: [7, 7, 7, 7, 7, 3, 3] })
  expect(nine[0]).toMatchObject({ id: 'a', name: 'A', color: '#3987e5' })
})

test('a span of days is compared with the one before it only if there is data for both', () => {
  expect(sumBefore(days(60, 2), 30)).toBe(60)
  expect(sumBefore(days(59, 2), 30)).toBeNull()
  expect(allBefore([app('a', 1), app('b', 2)], 30)).toBe(90)
  expect(allBefore([app('a', 1), app('b', 2, 40)], 30)).toBeNull()
})

test('the chart points out an app that is far ahead of the rest, until its line is hidden', () => {
  // Over seven days this is 357 against 70, just above five times as much. With 50 a day it is
  // exactly 350, which is not enough.
  const lines = appLines({ apps: [app('a', 51), app('b', 10)] }, 'tx', 7, nameOf)
  expect(farAhead(lines, new Set())?.id).toBe('a')
  expect(farAhead(lines, new Set(['a']))).toBeNull()
  expect(farAhead(appLines({ apps: [app('a', 50), app('b', 10)] }, 'tx', 7, nameOf), new Set())).toBeNull()
})

test('a failure belongs to the app that it names', () => {
  const trouble = (fields: object) => ({ message: '', count: 1, last_seen: 0, ...fields })
  const all = [
    trouble({ app: 'Maze' }),
    trouble({ place: 'open maze/door' }),
    trouble({ message: 'The Labyrinth of old' }),
    trouble({ place: 'amazement' }),
    trouble({ app: 'maze', place: 'refresh: summary' }),
  ]
  // "amazement" contains the id but is not that word, and the summary is no failure although its
  // app matches.
  expect(troublesOf(all, 'maze', 'The Labyrinth')).toEqual(all.slice(0, 3))
})
