// How many words a recovery phrase has.

const PHRASE_WORD_COUNTS: readonly number[] = [12, 15, 18, 21, 24]

/** The words of a typed phrase, in lower case. */
export const wordsOf = (text: string): string[] => text.toLowerCase().split(/\s+/).filter(Boolean)

export const hasPhraseLength = (text: string): boolean => PHRASE_WORD_COUNTS.includes(wordsOf(text).length)

/** Says how many words the user has typed: "11 words so far. Needs to be 12, 15, 18, 21 or 24." */
export function wordCountText(text: string): string {
  const { length } = wordsOf(text)
  const words = length === 1 ? '1 word' : `${length} words`
  return hasPhraseLength(text)
    ? `${words}. Looks like the right length.`
    : `${words} so far. Needs to be 12, 15, 18, 21 or 24.`
}
