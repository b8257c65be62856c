import { type Bytes, joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { addressOf, fromBase58Check, toBase58Check } from './address.ts'
import { isKey, publicKeyOf } from './curve.ts'

const MAIN_NETWORK = Uint8Array.of(128)
const COMPRESSED = Uint8Array.of(1)

/** The key in a WIF text of any network. */
export function loadWif(text: string): Bytes {
  const payload = fromBase58Check(text.trim())
  const compressed = payload?.length === 34 && payload[33] === 1
  const key = payload && (compressed || payload.length === 33) ? payload.slice(1, 33) : null
  if (!key || !isKey(key))
    throw new Failure(
      'invalid',
      'That is not a valid private key. A WIF starts with K, L or 5 and is 51 or 52 characters long.',
    )
  return key
}

export const wifOf = (key: Uint8Array, compressed = true): string =>
  toBase58Check(compressed ? joinBytes(MAIN_NETWORK, key, COMPRESSED) : joinBytes(MAIN_NETWORK, key))

/** The words of a text that look like private keys, each once; their checksums are not tested. */
export function splitWifs(text: string): string[] {
  const words = text.split(/[\s,;]+/).filter((word) => /^[5KL9c][1-9A-HJ-NP-Za-km-z]{49,52}$/.test(word))
  return [...new Set(words)]
}

/** The two addresses at which coins of one key may lie. */
export const addressesForWif = (key: Uint8Array): { compressed: string; uncompressed: string } => ({
  compressed: addressOf(publicKeyOf(key)),
  uncompressed: addressOf(publicKeyOf(key, false)),
})
