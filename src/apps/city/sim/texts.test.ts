/*
 * Checks the text helpers mostly at their edges, such as "uni" words, plurals, negative fractions
 * and the limits of downtown.
 */
import { expect, test } from 'vitest'
import { commaNumber, joinWithAnd, moneyText, sideOfTown, withArticle } from './texts.ts'

// Truncating -0.5 gives -0, and commaNumber adds 0 to make it plain 0.
test.each([
  [withArticle('oil power station'), 'an oil power station'],
  [withArticle('university'), 'a university'],
  [withArticle('sports fields'), 'sports fields'],
  [commaNumber(-1234567.9), '-1,234,567'],
  [commaNumber(-0.5), '0'],
  [moneyText(-1234), '-$1,234'],
  [joinWithAnd(['a', 'b', 'c']), 'a, b and c'],
  [joinWithAnd(['a']), 'a'],
  [sideOfTown(21, 21), 'on the northwest side'],
  [sideOfTown(42, 41), 'on the east side'],
  [sideOfTown(22, 22), 'downtown'],
])('%s', (text, expected) => expect(text).toBe(expected))
