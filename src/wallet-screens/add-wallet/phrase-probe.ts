// Asks what a typed phrase was used for: the same words make one identity in Quenrix and another in Yours.
import { pause, within } from '#common/clock.ts'
import type { PhraseProbe } from '#common/types/facade-wallet.ts'
import { useRead } from '#ui/use-read.ts'
import { hasPhraseLength, wordsOf } from '#wallet-screens/phrase/word-count.ts'
import type { Draft } from './draft.ts'

const AFTER_TYPING_MS = 400
const LONGEST_WAIT_MS = 10_000

type Typed = Pick<Draft, 'phrase' | 'passphrase'>

/**
 * Asks what the phrase was used for, a moment after the last letter was typed. Returns null until that is known, and
 * for words that are not a valid phrase.
 */
export function usePhraseProbe({ phrase, passphrase }: Typed): PhraseProbe | null {
  const question = hasPhraseLength(phrase) ? { words: wordsOf(phrase).join(' '), passphrase } : null
  const read = useRead(question, async (typed, signal) => {
    await pause(AFTER_TYPING_MS, signal)
    return window.quenrix.wallet.probePhrase(typed.words, typed.passphrase)
  })
  return read.data ?? null
}

/**
 * Asks at once what the phrase was used for. Returns null if the words are not a valid phrase, if asking fails, or if
 * it takes longer than ten seconds.
 */
export const probePhrase = ({ phrase, passphrase }: Typed): Promise<PhraseProbe | null> =>
  within(
    LONGEST_WAIT_MS,
    window.quenrix.wallet.probePhrase(wordsOf(phrase).join(' '), passphrase).catch(() => null),
    null,
  )
