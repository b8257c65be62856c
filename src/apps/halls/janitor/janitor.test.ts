import { expect, test } from 'vitest'
import { hallsSeedHash } from '../layout.ts'
import { cleanJanitorLines, pickLine, Talk } from './lines.ts'
import { JanitorWalk } from './walk.ts'

test('he says whole lines of a bearable length, each once', () => {
  const long = 'x'.repeat(140)
  expect(cleanJanitorLines([' A line ', 'A line', 'no', long, `${long}x`, 'two\nlines', 3, null])).toEqual([
    'A line',
    long,
  ])
  expect(cleanJanitorLines('x')).toEqual([])
})

test.each([
  ['none of none', [], null, undefined],
  ['the only one, again', ['a'], 'a', 'a'],
  ['another than the last, however chance falls', ['a', 'b'], 'a', 'b'],
])('he picks %s', (_, lines, last, said) => expect(pickLine(lines, last, () => 0)).toBe(said))

test('he speaks up to whoever is near, and answers', () => {
  const said: string[] = []
  const talk = new Talk(
    (line) => said.push(line),
    () => 0,
  )
  expect(talk.answer()).toBe(false)
  talk.lines = ['a', 'b']
  talk.step(6, 10)
  expect(said).toEqual([])
  talk.step(9, 9)
  expect([talk.answer(), said]).toEqual([true, ['a', 'b']])
  talk.step(11.9, 1)
  expect(said).toHaveLength(2)
})

test('he mops backwards into a wall, rests, turns round and goes on', () => {
  const walk = new JanitorWalk(hallsSeedHash('abc'), 7.1, 7.4)
  const deeds: string[] = []
  for (let step = 0; deeds.length < 4 && step < 100_000; step++) {
    walk.step(1 / 20)
    if (deeds.at(-1) !== walk.doing) deeds.push(walk.doing)
  }
  expect(deeds).toEqual(['walk', 'pause', 'turn', 'walk'])
  expect(walk.heading).toBeCloseTo(Math.PI, 5)
})
