import { expect, test } from 'vitest'
import { plainLine } from './quoted.ts'

test.each([
  ['a heart with its colour stays whole', '❤️ Ann', '❤️ Ann'],
  ['characters that only change others make an empty line', '️ ️', ''],
  ['invisible characters make an empty line', '\u200b\u2060', ''],
  ['invisible vowels make an empty line', '\u17b4 \u17b5', ''],
])('%s', (_, text, line) => expect(plainLine(text, 40)).toBe(line))
