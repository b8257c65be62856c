import { wordlist } from '@scure/bip39/wordlists/english.js'

const LISTED: ReadonlySet<string> = new Set(wordlist)
const IN_A_ROW = 10
/**
 * How many of these words have to be in the list. While somebody types a phrase, each letter may send the words so far,
 * and so few don't give it away yet.
 */
const ENOUGH = 8

/**
 * Returns the text, or an empty one if it holds a recovery phrase or most of one. Use this for whatever others will
 * see, such as a search. Of ten words in a sentence, far fewer are in the list for such phrases, above all in other
 * languages.
 */
export function withoutPhrases(text: string): string {
  const words = text
    .toLowerCase()
    .replaceAll('ı', 'i')
    .split(/[\s,;]+/)
    .map((word) => word.replace(/[^a-z]/g, ''))
    .filter(Boolean)
  const isListed = words.map((word) => LISTED.has(word))
  return isListed.some((_, at) => isListed.slice(at, at + IN_A_ROW).filter(Boolean).length >= ENOUGH) ? '' : text
}
