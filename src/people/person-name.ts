// What people call themselves: anybody may choose any name, and it stands among ours and in questions before a payment.
import { as, MISFIT, type Shape, words } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'

const NAME_MAX = 40
/** "$bobby" and "#101" belong to whoever holds them: a name must not look like either. */
const BORROWED_SIGN = /^[$＄﹩#＃﹟@＠]+(?=\S+$)/u
/** Many places show "Ann #12" for Ann who holds number 12: nobody may be called so, nor "Ann #12 ✓". */
const BORROWED_NUMBER = /(?!^)[#＃﹟♯][#＃﹟♯\s]*(?=\p{Nd})/gu

/** On one line and no longer than the profile allows; none when nothing of it can be seen. */
export const PersonName: Shape<string> = as(
  words,
  (name) => plainLine(name, NAME_MAX).replace(BORROWED_SIGN, '').replace(BORROWED_NUMBER, '') || MISFIT,
)
