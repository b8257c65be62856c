// Finds private keys and recovery phrases. Anyone who reads one has the money, and many people paste theirs to ask
// whether it is right.
import { wordlist } from '@scure/bip39/wordlists/english.js'

const PHRASE_WORDS: ReadonlySet<string> = new Set(wordlist)
/**
 * How many words of the list in a row count as a recovery phrase. Half a phrase must be hidden, too. Ordinary sentences
 * rarely reach this many, because words like "the" and "of" are not in the list.
 */
const SHORTEST = 6

/** Matches private keys, and the extended keys from which all keys of a wallet can be worked out. */
export const PRIVATE_KEY =
  /(?<![A-Za-z0-9])(?:[5KL][1-9A-HJ-NP-Za-km-z]{50,51}|[xyzt]prv[1-9A-HJ-NP-Za-km-z]{100,112})(?![A-Za-z0-9])/gu

/**
 * Matches several words in a row that are as long as those of a recovery phrase. Most sentences have no such row, so
 * none of their words has to be looked up.
 */
const ROW = /(?<![a-z])(?:[a-z]{3,8}[^a-z]{1,8}){5,}[a-z]{3,8}(?![a-z])/gi

/** Where the words of a recovery phrase stand in a row, with or without their numbers. */
export function phrasesIn(text: string): { at: number; end: number }[] {
  const phrases: { at: number; end: number }[] = []
  for (const { 0: row, index: start } of text.matchAll(ROW)) {
    let words = 0
    let at = 0
    for (const { 0: word, index } of row.matchAll(/[a-z]+/gi)) {
      words = PHRASE_WORDS.has(word.toLowerCase()) ? words + 1 : 0
      if (words === 1) at = start + index
      const end = start + index + word.length
      if (words === SHORTEST) phrases.push({ at, end })
      else if (words > SHORTEST) phrases.splice(-1, 1, { at, end })
    }
  }
  return phrases
}
