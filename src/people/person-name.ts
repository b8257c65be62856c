// The names that people give themselves. Anyone may choose any name, and it is shown among our own words, even when we ask about a payment.
import { as, MISFIT, type Shape, words } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'

const NAME_MAX = 40
/** "$bobby" and "#101" belong to whoever holds them: a name must not look like either. */
const BORROWED_SIGN = /^[$＄﹩#＃﹟@＠]+(?=\S+$)/u
/** Many places show "Ann #12" for Ann, who holds number 12. So nobody may call themselves that, or "Ann #12 ✓". */
const BORROWED_NUMBER = /(?!^)[#＃﹟♯][#＃﹟♯\s]*(?=\p{Nd})/gu

/** Puts a name on one line and cuts it to the length that a profile allows. Not a name if nothing of it can be seen. */
export const PersonName: Shape<string> = as(
  words,
  (name) => plainLine(name, NAME_MAX).replace(BORROWED_SIGN, '').replace(BORROWED_NUMBER, '') || MISFIT,
)
