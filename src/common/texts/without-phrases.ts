import { wordlist } from '@scure/bip39/wordlists/english.js'

const LISTED: ReadonlySet<string> = new Set(wordlist)
const IN_A_ROW = 10
/** Few enough that somebody who types a phrase has not given it away yet: each key may send the words so far. */
const ENOUGH = 8

/**
 * Returns a text that somebody else will see, such as a search; an empty one if it holds a recovery phrase, or most of
 * one. In ten words of a sentence, far fewer are in the list for such phrases, above all in other languages.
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
