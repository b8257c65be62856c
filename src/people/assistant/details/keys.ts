// Finds what opens a wallet: whoever reads it has the money. Many paste it to ask whether it is right.
import { wordlist } from '@scure/bip39/wordlists/english.js'

const PHRASE_WORDS: ReadonlySet<string> = new Set(wordlist)
/** Sentences have little words that no phrase has; and half a phrase is half a secret. */
const SHORTEST = 6

/** Private keys and the roots of whole wallets, as they are written out. */
export const PRIVATE_KEY =
  /(?<![A-Za-z0-9])(?:[5KL][1-9A-HJ-NP-Za-km-z]{50,51}|[xyzt]prv[1-9A-HJ-NP-Za-km-z]{100,112})(?![A-Za-z0-9])/gu

/** Where the words of a recovery phrase stand in a row, with or without their numbers. */
export function phrasesIn(text: string): { at: number; end: number }[] {
  const phrases: { at: number; end: number; words: number }[] = []
  let isOn = false
  for (const { 0: word, index } of text.matchAll(/\p{L}+/gu)) {
    const last = phrases.at(-1)
    const end = index + word.length
    const fits = PHRASE_WORDS.has(word.toLowerCase())
    if (fits && isOn && last) Object.assign(last, { end, words: last.words + 1 })
    else if (fits) phrases.push({ at: index, end, words: 1 })
    isOn = fits
  }
  return phrases.filter(({ words }) => words >= SHORTEST)
}
