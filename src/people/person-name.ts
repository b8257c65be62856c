// The names that people give themselves. Anyone may choose any name, and it is shown among our own words, even when we ask about a payment.
import { as, MISFIT, type Shape, words } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'

const NAME_MAX = 40
const HASH = '#＃﹟♯⌗⋕'
/** What may stand between "#" and its digits while the two still look like a number: more such signs, spaces, and invisible marks. */
const BETWEEN = String.raw`[${HASH}\s\p{M}]*`
/**
 * Matches the signs that make a name look like a handle or a user number: "$bobby", "#101", "#101 ✓". Those belong to whoever holds them.
 * "#1 baker" looks like neither, so it stays.
 */
const BORROWED_SIGN = new RegExp(String.raw`^[$＄﹩@＠${HASH}]+${BETWEEN}(?=\S+$|\P{L}+$)`, 'u')
/**
 * Matches a "#" in front of digits, except at the start of a name. Many places show "Ann #12" for Ann, who holds number 12, so nobody may
 * call themselves that.
 */
const BORROWED_NUMBER = new RegExp(String.raw`(?!^)[${HASH}]${BETWEEN}(?=\p{Nd})`, 'gu')

/**
 * Puts a name on one line, cuts it to the length that a profile allows, and removes signs that make it look like a handle or a number. It
 * is not a name if nothing visible is left.
 */
export const PersonName: Shape<string> = as(
  words,
  (name) => plainLine(name, NAME_MAX).replace(BORROWED_SIGN, '').replace(BORROWED_NUMBER, '') || MISFIT,
)
