import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { Message } from './shapes.ts'

test('strangers can neither put long texts under a message as reactions, nor thousands of short ones', () => {
  const longest = '👩🏻‍❤️‍💋‍👨🏿'
  const spam = Array.from({ length: 5_000 }, (_, n) => `coin ${n}`)
  const reactions = Object.fromEntries(['Buy my coin! '.repeat(9), longest, ...spam].map((one) => [one, ['1Kofi']]))
  const message = readAs(Message, { id: 1, room: 'global', reactions })
  expect(Object.keys(message?.reactions ?? {})).toEqual([longest, ...spam.slice(0, 19)])
})
