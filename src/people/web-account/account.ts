// A web account is 16 random bytes. Its key and its 12 words follow from them.
import { entropyToMnemonic, mnemonicToEntropy } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { type Bytes, fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { WebAccount } from '#common/types/web-account.ts'

/** Has to be the same wherever account keys are made, including the sibling sites. */
const KEY_LABEL = utf8('varnok web account:')

export const isEntropy = (text: unknown): text is string => typeof text === 'string' && /^[0-9a-f]{32}$/.test(text)

function entropyBytes(entropy: string): Bytes {
  if (!isEntropy(entropy)) throw new Failure('invalid', "That is not an account's words.")
  return fromHex(entropy)
}

/** The private key of an account. */
export const accountKey = (entropy: string): Bytes => sha256(joinBytes(KEY_LABEL, entropyBytes(entropy)))

/** The 12 words, which are enough to open the account. */
export const accountWords = ({ entropy }: Pick<WebAccount, 'entropy'>): string =>
  entropyToMnemonic(entropyBytes(entropy), wordlist)

/** The account's bytes, as hex, from its words as somebody typed them. */
export function entropyFromWords(text: string): string {
  const words = text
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

/** An account's name in the form that the network knows, from what somebody typed. */
export const accountName = (typed: string): string => typed.trim().toLowerCase()

export function checkNewName(typed: string): string {
  const name = accountName(typed)
  if (!/^[a-z0-9_]{3,20}$/.test(name)) throw new Failure('invalid', 'A name is 3 to 20 letters, digits or _.')
  return name
}
