import { expect, test } from 'vitest'
import { breakable } from './breakable.ts'

const lengths = (text: string) => text.split('\u200a').map(({ length }) => length)

test('a very long word gets places to break, and no more when it is handled a second time', () => {
  const long = breakable('ب'.repeat(700))
  expect(lengths(long)).toEqual([300, 300, 100])
  expect(breakable(long)).toBe(long)
})

test('invisible characters do not hide a very long word', () => {
  expect(Math.max(...lengths(breakable(`ب${'\u200b'.repeat(12)}`.repeat(100))))).toBeLessThanOrEqual(330)
})

test('a very long word does not break between a letter and its marks', () => {
  // Most Burmese letters have marks. Here, some also have another letter below them.
  const burmese = `${'မင်္ဂလာပါ'.repeat(33)}မမ`.repeat(3)
  expect(breakable(burmese).match(/\p{M}\u200a|\u200a\p{M}/gu)).toBeNull()
  expect(lengths(breakable(burmese)).length).toBeGreaterThan(1)
})

test.each([
  ['an address, a key or a file', 'AbC0+/='.repeat(1_000)],
  ['a language with blanks', 'السلام عليكم '.repeat(100)],
  ['a language without blanks', 'ありがとうございます。'.repeat(100)],
])('%s stays as it is', (_, text) => expect(breakable(text)).toBe(text))
