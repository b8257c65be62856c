/*
 * Searches five short names, one of them empty, and compares the names found and their order.
 */
import { expect, test } from 'vitest'
import { searchWords } from './search-words.ts'

// "nb" finds nothing, because `BETWEEN` separates "ann" from "bob" in the joined text.
test.each([
  ['a', 'Ann|Cat|Bar'],
  ['an', 'Ann'],
  ['r', 'Bar'],
  ['nb', ''],
  ['x', ''],
])('a search for "%s" finds "%s"', (text, names) => {
  const { having } = searchWords(({ name }: { name: string }) => name)
  const items = ['Ann', 'Bob', '', 'Cat', 'Bar'].map((name) => ({ name }))
  expect(
    having(items, text)
      .map(({ name }) => name)
      .join('|'),
  ).toBe(names)
})
