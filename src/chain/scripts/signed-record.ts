// Records that an identity signs: anyone who knows the identity's public key can check them.
import { fromHex, isHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { ANYONE, type ProtocolID, signAs, verifyAs } from '../keys/brc42.ts'
import { publicKeyOf } from '../keys/curve.ts'

export const IDENTITY_PROTOCOL: ProtocolID = [0, 'morvik identity']
export const IDENTITY_KEY_ID = '1'

/** Any record that says its kind. */
interface UnsignedRecord {
  readonly p: string
}

/** Signs as an identity: with a key at hand, or through the wallet that keeps the key. */
export interface RecordSigner {
  /** Compressed, hex. */
  identityPublicKey(): string | Promise<string>
  /** A DER signature under `IDENTITY_PROTOCOL` and `IDENTITY_KEY_ID`, with the counterparty "anyone". */
  sign(data: Uint8Array): Uint8Array | Promise<Uint8Array>
}

/** The signer of an identity whose root key is at hand. */
export const signerOf = (rootKey: Uint8Array): RecordSigner => ({
  identityPublicKey: () => toHex(publicKeyOf(rootKey)),
  sign: (data) => signAs(rootKey, IDENTITY_PROTOCOL, IDENTITY_KEY_ID, 'anyone', data),
})

/**
 * What the signature covers: all fields except `pub` and `sig`, sorted by name. Fields inside a field keep their order.
 */
function signedBytes(record: UnsignedRecord): Uint8Array {
  const fields = Object.entries(record).filter(([name]) => name !== 'pub' && name !== 'sig')
  return utf8(JSON.stringify(Object.fromEntries(fields.sort(([a], [b]) => (a < b ? -1 : 1)))))
}

/** A signed copy of the record, with `pub` and `sig`. The caller has to set the time (`t`) beforehand. */
export async function signRecord<T extends UnsignedRecord>(signer: RecordSigner, record: T): Promise<SignedRecord<T>> {
  if (typeof record?.p !== 'string') throw new Failure('invalid', 'a record needs a p')
  const signed: T & { pub: string; sig?: unknown } = { ...record, pub: await signer.identityPublicKey() }
  delete signed.sig
  return Object.assign(signed, { sig: toHex(await signer.sign(signedBytes(signed))) })
}

/** Whether the identity in `pub` signed exactly this record. */
export function isSigned(record: UnsignedRecord & { pub?: unknown; sig?: unknown }): record is SignedRecord {
  const { pub, sig } = record
  if (typeof pub !== 'string' || typeof sig !== 'string' || !/^0[23][0-9a-f]{64}$/i.test(pub) || !isHex(sig))
    return false
  try {
    return verifyAs(ANYONE, IDENTITY_PROTOCOL, IDENTITY_KEY_ID, pub, signedBytes(record), fromHex(sig))
  } catch {
    return false // A public key that is not on the curve.
  }
}
