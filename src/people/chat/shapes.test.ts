/*
 * Reads made-up reactions through the Message shape, and checks which ones are kept and in what
 * order.
 */
import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { Message } from './shapes.ts'

test('strangers can neither put long texts under a message as reactions, nor thousands of short ones', () => {
  const longest = '👩🏻‍❤️‍💋‍👨🏿'
  const spam = Array.from({ length: 5_000 }, (_, n) => `coin ${n}`)
  const reactions = Object.fromEntries(['Buy my coin! '.repeat(9), longest, ...spam].map((one) => [one, ['1Kofi']]))
  const message = readAs(Message, { id: 1, room: 'global', reactions })
  // The long advert has 13 × 9 = 117 characters and is dropped. The others tie at one person each,
  // so the first 20 given stay.
  expect(Object.keys(message?.reactions ?? {})).toEqual([longest, ...spam.slice(0, 19)])
})

test('reactions keep their order, and twenty of a stranger do not hide what most people chose', () => {
  const spam = Array.from({ length: 20 }, (_, n) => [`coin ${n}`, ['1Eve']])
  const reactions = Object.fromEntries([['👍', ['1Ann']], ...spam, ['🎉', ['1Ann', '1Bob']]])
  const kept = Object.keys(readAs(Message, { id: 1, room: 'global', reactions })?.reactions ?? {})
  // 🎉 has two people and is kept first. 👍 and 18 of the coins fill the other 19 places.
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([20, '👍', '🎉'])
})
