// Checks a typed recovery phrase. This file is only loaded when it is needed, because the word list is large.
import { validateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { hasPhraseLength, wordCountText, wordsOf } from './word-count.ts'

/** Returns what is wrong with the phrase, or null. While the user is typing, an unfinished phrase is fine. */
export function phraseTrouble(text: string, typing: boolean): string | null {
  const words = wordsOf(text)
  const isWrong = (word: string, i: number) =>
    !wordlist.includes(word) && !(typing && i === words.length - 1 && wordlist.some((known) => known.startsWith(word)))
  const wrong = words.findIndex(isWrong)
  if (wrong >= 0) return wrongWord(words, wrong)
  if (typing || words.length === 0) return null
  if (!hasPhraseLength(text)) return wordCountText(text)
  if (!validateMnemonic(words.join(' '), wordlist))
    return 'Each word is spelled right, but together they are not a valid phrase. Check their order, and words that look alike.'
  return null
}

/** The first four letters identify each word of the list. Many metal plates for backups only hold these four. */
const PLATE_LETTERS = 4

function wrongWord(words: readonly string[], place: number): string {
  const word = words[place] ?? ''
  const near = [
    ...wordlist.filter((known) => word.length === PLATE_LETTERS && known.startsWith(word)),
    ...wordlist.filter((known) => oneSlipApart(word, known)),
  ]
  // "lian" may be "liar" or "lion". Usually, only the right one makes a valid phrase.
  const meant = near.find((known) => validateMnemonic(words.with(place, known).join(' '), wordlist)) ?? near[0]
  return `Word ${place + 1}, “${word}”, is not a recovery phrase word.${meant ? ` Is it “${meant}”?` : ''}`
}

/** Whether two words differ by one letter, or by two letters next to each other that are swapped. */
function oneSlipApart(a: string, b: string): boolean {
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start++
  let end = 0
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end++
  const mine = a.slice(start, a.length - end)
  const other = b.slice(start, b.length - end)
  return (mine.length <= 1 && other.length <= 1) || (mine.length === 2 && other === `${mine[1]}${mine[0]}`)
}
