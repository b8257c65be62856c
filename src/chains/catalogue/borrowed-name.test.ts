/*
 * Checks that spaces, invisible characters, full-width forms and look-alike letters don't hide a
 * well-known name, while other names pass.
 */
import { expect, test } from 'vitest'
import { isBorrowedName } from './borrowed-name.ts'

test.each([
  ['MNEE', true],
  ['$bsv ', true],
  ['U\u200bSDC', true],
  ['ＢＳＶ', true],
  // Greek letters, Cyrillic letters, and a digit.
  ['ΜΝΕΕ', true],
  ['ВЅV', true],
  ['B5V', true],
  ['TACO', false],
  ['МИР', false],
])('the coin name %o imitates a well-known one: %o', (sym, is) => expect(isBorrowedName(sym)).toBe(is))
