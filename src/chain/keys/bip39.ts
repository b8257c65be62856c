// Recovery phrases (BIP-39, English words).
import { pbkdf2 } from '@noble/hashes/pbkdf2.js'
import { sha512 } from '@noble/hashes/sha2.js'
import { entropyToMnemonic, validateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { type Bytes, utf8 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import { HdKey } from './bip32.ts'

/** Trimmed, in lower case, one space between words. */
export const normaliseMnemonic = (text: string): string => text.trim().toLowerCase().split(/\s+/).join(' ')

export const isValidMnemonic = (text: string): boolean => validateMnemonic(normaliseMnemonic(text), wordlist)

/** A new phrase of 12 words. */
export const generateMnemonic = (): string => entropyToMnemonic(randomBytes(16), wordlist)

const ROUNDS = 2048

/** The words and the salt from which a phrase's seed is made. */
const seedParts = (phrase: string, passphrase: string): [words: Bytes, salt: Bytes] => [
  utf8(phrase.normalize('NFKD')),
  utf8(`mnemonic${passphrase}`.normalize('NFKD')),
]

/** How long a prepared seed stays in memory. Callers use the seed right away. */
const KEPT_MS = 10_000
const prepared = new Map<string, Bytes>()
const nameOf = (...parts: string[]): string => JSON.stringify(parts)

/** Lets the browser make a seed in the background, so that the next `seedOf` finds it ready. */
export async function prepareSeed(phrase: string, passphrase = ''): Promise<void> {
  const words = normaliseMnemonic(phrase)
  const [secret, salt] = seedParts(words, passphrase)
  const key = await crypto.subtle.importKey('raw', secret, 'PBKDF2', false, ['deriveBits'])
  const rounds = { name: 'PBKDF2', hash: 'SHA-512', salt, iterations: ROUNDS }
  const name = nameOf(words, passphrase)
  prepared.set(name, new Uint8Array(await crypto.subtle.deriveBits(rounds, key, 512)))
  later(KEPT_MS, () => prepared.delete(name))
}

/** The 64-byte seed of a phrase that is already normalised. */
export const seedOf = (phrase: string, passphrase = ''): Bytes =>
  prepared.get(nameOf(phrase, passphrase)) ??
  (pbkdf2(sha512, ...seedParts(phrase, passphrase), { c: ROUNDS, dkLen: 64 }) as Bytes)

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
