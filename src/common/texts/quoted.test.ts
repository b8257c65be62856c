import { expect, test } from 'vitest'
import { plainLine } from './quoted.ts'

test.each([
  ['a heart with its colour stays whole', '❤️ Ann', '❤️ Ann'],
  ['signs that only change other signs are no name', '️ ️', ''],
  ['invisible signs are no name', '\u200b\u2060', ''],
  ['invisible vowels are no name', '\u17b4 \u17b5', ''],
])('%s', (_, text, line) => expect(plainLine(text, 40)).toBe(line))
