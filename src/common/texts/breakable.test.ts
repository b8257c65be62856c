import { expect, test } from 'vitest'
import { breakable } from './breakable.ts'

test('an endless word of joined letters gets places to break, once', () => {
  const parts = (text: string) => text.split('\u200b').map(({ length }) => length)
  const long = breakable('ب'.repeat(700))
  expect(parts(long)).toEqual([300, 300, 100])
  expect(breakable(long)).toBe(long)
  const farAway = breakable('𞤀'.repeat(301))
  expect(breakable(farAway)).toBe(farAway)
  expect(parts(breakable('ب\u200d'.repeat(200)))).toEqual([300, 100])
})

test.each([
  ['an address, a key or a file', 'AbC0+/='.repeat(1_000)],
  ['a language with blanks', 'السلام عليكم '.repeat(100)],
  ['a language without', 'ありがとうございます。'.repeat(100)],
])('%s stays as it is', (_, text) => expect(breakable(text)).toBe(text))
