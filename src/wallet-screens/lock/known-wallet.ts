// What the user enters in the form to bring back a wallet that they already have.
import { Failure } from '#common/errors.ts'
import type { VaultGroup } from '#common/types/facade.ts'
import { hasPhraseLength, wordsOf } from '#wallet-screens/phrase/word-count.ts'

export const PLACES = {
  phrase: 'Recovery phrase',
  backup: 'Quenrix backup file',
  yours: 'Yours backup file',
  twetch: 'Twetch wallet',
}

export interface KnownWallet {
  place: keyof typeof PLACES
  /** The words of a recovery phrase or of a Twetch wallet. */
  words: string
  backup: { name: string; text: string; wallets: number } | null
  yours: { name: string; text: string } | null
}

export const NOT_GIVEN: KnownWallet = { place: 'phrase', words: '', backup: null, yours: null }

type Brought = Parameters<VaultGroup['create']> extends [string, ...infer Rest] ? Rest : never

/** Returns the arguments for `vault.create`, except the password. Throws if the user still has to enter something. */
export function broughtFrom({ place, words, backup, yours }: KnownWallet): Brought {
  const phrase = words.trim()
  switch (place) {
    case 'phrase':
      return phrase ? [phrase] : []
    case 'yours':
      if (yours) return [undefined, yours.text]
      throw new Failure(
        'invalid',
        'Choose your Yours backup file (the .json file Yours saves), or switch to Recovery phrase.',
      )
    case 'twetch':
      if (hasPhraseLength(phrase)) return [undefined, undefined, phrase]
      throw new Failure('invalid', 'Enter the 12 words of your Twetch wallet.')
    case 'backup':
      if (backup) return [undefined, undefined, undefined, backup.text]
      throw new Failure(
        'invalid',
        'Choose your Quenrix backup file (the one Back up saves), or switch to Recovery phrase.',
      )
  }
}

/**
 * Whether this restores a wallet rather than creating one. A Twetch wallet counts as creating, because a new wallet is
 * created as well.
 */
export const isSameWallet = ({ place, words, backup, yours }: KnownWallet): boolean =>
  place === 'phrase' ? words.trim() !== '' : place === 'backup' ? backup !== null : place === 'yours' && yours !== null

/** Returns the phrase that the user still has to write down. There is none if they have just typed it themselves. */
export const wordsToShow = (known: KnownWallet, made: string | undefined): string | undefined =>
  made === wordsOf(known.words).join(' ') ? undefined : made
