// Checks the names that people choose for themselves. They are shown in our own texts, such as questions about a
// payment, so they must not mislead anybody.
import { as, MISFIT, type Shape, words } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'

const NAME_MAX = 40
const HASH = '#＃﹟♯⌗⋕№'
/** Characters that can stand between "#" and a number, while it still looks like a user number. */
const BETWEEN = String.raw`[${HASH}\s\p{M}]*`
/**
 * Finds signs that make a name look like a handle or a user number: "$bobby", "#101", "$bobby ✓". A name such as "#1
 * baker" is fine. Finds them after other signs, too: "$ $bobby".
 */
const BORROWED_SIGN = new RegExp(String.raw`(?<=^[^\p{L}\p{N}]*)[$＄﹩@＠${HASH}]+${BETWEEN}(?=\S+\P{L}*$)`, 'gu')
/**
 * Finds a "#" before a number inside a name. "Ann #12" looks like Ann with the user number 12, so the "#" is removed.
 * Any word with a digit counts as a number: in "Ann #l2", a small L stands for the 1.
 */
const BORROWED_NUMBER = new RegExp(String.raw`(?!^)[${HASH}](?:${BETWEEN}(?=\p{N})|(?=\S*\p{N}))`, 'gu')

/**
 * Reads a chosen name. Removes signs that make it look like a handle or a number, puts it on one line, and shortens it.
 */
export const PersonName: Shape<string> = as(
  words,
  (name) => plainLine(name, NAME_MAX).replace(BORROWED_SIGN, '').replace(BORROWED_NUMBER, '') || MISFIT,
)
