/*
 * Checks what the janitor says, when he says it, and how he walks. Chance is replaced by a
 * function that returns 0, so the choice of lines can be predicted, while the walk runs through
 * the real plan of the seed "abc".
 */
import { expect, test } from 'vitest'
import { hallsSeedHash } from '../layout.ts'
import { cleanJanitorLines, pickLine, Talk } from './lines.ts'
import { JanitorWalk } from './walk.ts'

test('the janitor says each line only once, and none that is too short or too long', () => {
  // 140 characters is the longest line allowed, so one more must fail.
  const long = 'x'.repeat(140)
  expect(cleanJanitorLines([' A line ', 'A line', 'no', long, `${long}x`, 'two\nlines', 3, null])).toEqual([
    'A line',
    long,
  ])
  expect(cleanJanitorLines('x')).toEqual([])
})

// A draw of 0 picks the first line. In the last case that is "a" on all four tries, so "b" comes
// from the search after the loop.
test.each([
  ['no line if he has none', [], null, undefined],
  ['his only line again', ['a'], 'a', 'a'],
  ['another line than the last one', ['a', 'b'], 'a', 'b'],
])('the janitor picks %s', (_, lines, last, said) => expect(pickLine(lines, last, () => 0)).toBe(said))

test('the janitor speaks to people who are near, and answers them', () => {
  const said: string[] = []
  const talk = new Talk(
    (line) => said.push(line),
    () => 0,
  )
  expect(talk.answer()).toBe(false)
  talk.lines = ['a', 'b']
  // The first six seconds run out here, but 10 is out of earshot; the timer starts again at 9
  // without a word.
  talk.step(6, 10)
  expect(said).toEqual([])
  talk.step(9, 9)
  expect([talk.answer(), said]).toEqual([true, ['a', 'b']])
  // The answer set the timer to 12, so 0.1 seconds are left.
  talk.step(11.9, 1)
  expect(said).toHaveLength(2)
})

test('the janitor mops up to a wall, rests, turns round and goes on', () => {
  const walk = new JanitorWalk(hallsSeedHash('abc'), 7.1, 7.4)
  const deeds: string[] = []
  // The limit ends the loop if he never meets a wall.
  for (let step = 0; deeds.length < 4 && step < 100_000; step++) {
    walk.step(1 / 20)
    if (deeds.at(-1) !== walk.doing) deeds.push(walk.doing)
  }
  expect(deeds).toEqual(['walk', 'pause', 'turn', 'walk'])
  expect(walk.heading).toBeCloseTo(Math.PI, 5)
})
