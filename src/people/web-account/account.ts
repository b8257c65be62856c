// A web account is made of 16 random bytes. Its private key and its 12 recovery words are derived from them.
import { entropyToMnemonic, mnemonicToEntropy } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { type Bytes, fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { WebAccount } from '#common/types/web-account.ts'

/** The private keys are derived with this text. Our web sites use the same one, so it must never change. */
const KEY_LABEL = utf8('varnok web account:')

export const isEntropy = (text: unknown): text is string => typeof text === 'string' && /^[0-9a-f]{32}$/.test(text)

function entropyBytes(entropy: string): Bytes {
  if (!isEntropy(entropy)) throw new Failure('invalid', "That is not an account's words.")
  return fromHex(entropy)
}

/** The private key of an account. */
export const accountKey = (entropy: string): Bytes => sha256(joinBytes(KEY_LABEL, entropyBytes(entropy)))

/** The account's 12 recovery words. Anybody who has them can open the account. */
export const accountWords = ({ entropy }: Pick<WebAccount, 'entropy'>): string =>
  entropyToMnemonic(entropyBytes(entropy), wordlist)

/** Returns the account's random bytes in hex, from its recovery words. */
export function entropyFromWords(text: string): string {
  const words = text
    // On a Turkish keyboard, the "i" of a word may come out as "ı" or "İ".
    .replace(/[ıİ]/g, 'i')
    .toLowerCase()
    .replace(/[^a-z\s]/g, ' ')
    .split(/\s+/)
    .filter(Boolean)
  if (words.length !== 12) throw new Failure('invalid', 'Recovery words are twelve words.')
  try {
    return toHex(mnemonicToEntropy(words.join(' '), wordlist))
  } catch {
    throw new Failure('invalid', 'Those words do not check out. Look for a word typed wrong.')
  }
}

/** Returns a typed name in the form in which the network stores it. */
export const accountName = (typed: string): string => typed.trim().toLowerCase()

export function checkNewName(typed: string): string {
  const name = accountName(typed)
  if (!/^[a-z0-9_]{3,20}$/.test(name)) throw new Failure('invalid', 'A name is 3 to 20 letters, digits or _.')
  return name
}
