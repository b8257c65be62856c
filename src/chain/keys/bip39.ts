// Recovery phrases (BIP-39, English words).
import { pbkdf2 } from '@noble/hashes/pbkdf2.js'
import { sha512 } from '@noble/hashes/sha2.js'
import { entropyToMnemonic, validateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { type Bytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import { HdKey } from './bip32.ts'

/** Trimmed, in lower case, one space between words. */
export const normaliseMnemonic = (text: string): string => text.trim().toLowerCase().split(/\s+/).join(' ')

export const isValidMnemonic = (text: string): boolean => validateMnemonic(normaliseMnemonic(text), wordlist)

/** A new phrase of 12 words. */
export const generateMnemonic = (): string => entropyToMnemonic(randomBytes(16), wordlist)

/** The 64-byte seed of a phrase that is already normal. */
export const seedOf = (phrase: string, passphrase = ''): Bytes =>
  pbkdf2(sha512, utf8(phrase.normalize('NFKD')), utf8(`mnemonic${passphrase}`.normalize('NFKD')), {
    c: 2048,
    dkLen: 64,
  }) as Bytes

/** The root key of a phrase. */
export function loadMnemonic(phrase: string, passphrase = ''): HdKey {
  const words = normaliseMnemonic(phrase)
  if (!isValidMnemonic(words))
    throw new Failure(
      'invalid',
      'That recovery phrase is not valid. Check for typos: every word must come from the BIP39 word list, and the phrase must be 12, 15, 18, 21 or 24 words.',
    )
  return HdKey.fromSeed(seedOf(words, passphrase))
}
