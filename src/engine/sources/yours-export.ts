// Key exports of the Yours wallet.
import { isKey } from '#chain/keys/curve.ts'
import { loadWif } from '#chain/keys/wif.ts'
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'

/** Whether a text is a key export of the Yours wallet. */
export function isYoursExport(text: string): boolean {
  const json = parseJson(text.trim())
  return typeof pick(json, 'payPk') === 'string' && typeof pick(json, 'ordPk') === 'string'
}

/** The identity key for an export that has none, made from its two keys: it is the same on every device. */
export function yoursIdentityFromKeys(payWif: string, ordWif: string): Bytes {
  const seed = joinBytes(...[payWif, ordWif].map((wif) => withoutLeadingZeros(loadWif(wif))))
  let key = sha256(seed)
  for (let counter = 1; !isKey(key); counter++) key = sha256(joinBytes(seed, Uint8Array.of(counter)))
  return key
}

const withoutLeadingZeros = (key: Bytes): Bytes => key.slice(key.findIndex((byte) => byte !== 0))
