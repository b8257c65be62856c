// Keys that two parties derive from each other's identity keys (BRC-42), named by protocol and key id (BRC-43).
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { fromHex, utf8 } from '#common/bytes.ts'
import { sha256 as hashOf } from '#common/hashes.ts'
import { addToKey, addToPublicKey, multiplyPublicKey, publicKeyOf, signHash, verifyHash } from './curve.ts'

/** Security level (0, 1 or 2) and protocol name. */
export type ProtocolID = readonly [level: number, name: string]

/** "self", "anyone", or a public key in hex. */
export type Counterparty = string

/** The private key of "anyone". */
export const ANYONE = Uint8Array.from({ length: 32 }, (_, i) => (i === 31 ? 1 : 0))

/**
 * The text that names a key in both parties' derivations, for example "2-peer chat-7". Throws if the standard forbids
 * the name.
 */
function invoiceNumber([level, name]: ProtocolID, keyID: string): string {
  const protocol = name.toLowerCase().trim()
  if (level !== 0 && level !== 1 && level !== 2) throw new RangeError('Protocol security level must be 0, 1, or 2')
  if (keyID.length < 1 || keyID.length > 800) throw new RangeError('Key IDs must be 1 to 800 characters')
  const longest = protocol.startsWith('specific linkage revelation ') ? 430 : 400
  if (protocol.length < 5 || protocol.length > longest)
    throw new RangeError(`Protocol names must be 5 to ${longest} characters`)
  if (!/^[a-z0-9 ]+$/.test(protocol) || protocol.includes('  '))
    throw new RangeError('Protocol names can only contain letters, numbers and single spaces')
  if (protocol.endsWith(' protocol')) throw new RangeError('No need to end your protocol name with " protocol"')
  return `${level}-${protocol}-${keyID}`
}

const publicKeyOfParty = (rootKey: Uint8Array, counterparty: Counterparty): Uint8Array =>
  counterparty === 'self'
    ? publicKeyOf(rootKey)
    : counterparty === 'anyone'
      ? publicKeyOf(ANYONE)
      : fromHex(counterparty)

const tweakOf = (rootKey: Uint8Array, party: Uint8Array, invoice: string): Uint8Array =>
  hmac(sha256, multiplyPublicKey(party, rootKey), utf8(invoice))

/** The private key that we use with a counterparty. `invoice` is the key's name, which both sides know. */
export const invoicedKey = (rootKey: Uint8Array, invoice: string, counterparty: Counterparty) =>
  addToKey(rootKey, tweakOf(rootKey, publicKeyOfParty(rootKey, counterparty), invoice))

/** The public key that the counterparty uses with us. Only they can derive its private key. */
export function invoicedPublicKey(rootKey: Uint8Array, invoice: string, counterparty: Counterparty) {
  const party = publicKeyOfParty(rootKey, counterparty)
  return addToPublicKey(party, tweakOf(rootKey, party, invoice))
}

export const childOfKey = (rootKey: Uint8Array, protocolID: ProtocolID, keyID: string, counterparty: Counterparty) =>
  invoicedKey(rootKey, invoiceNumber(protocolID, keyID), counterparty)

export const childOfPublicKey = (
  rootKey: Uint8Array,
  protocolID: ProtocolID,
  keyID: string,
  counterparty: Counterparty,
) => invoicedPublicKey(rootKey, invoiceNumber(protocolID, keyID), counterparty)

/** The 32-byte key with which both parties encrypt for each other (BRC-2). */
export const sealingKeyOf = (rootKey: Uint8Array, protocolID: ProtocolID, keyID: string, counterparty: Counterparty) =>
  multiplyPublicKey(
    childOfPublicKey(rootKey, protocolID, keyID, counterparty),
    childOfKey(rootKey, protocolID, keyID, counterparty),
  ).slice(1)

/** A signature that the counterparty can check with our public identity key. For "anyone", everybody can. */
export const signAs = (
  rootKey: Uint8Array,
  protocolID: ProtocolID,
  keyID: string,
  counterparty: Counterparty,
  data: Uint8Array,
) => signHash(childOfKey(rootKey, protocolID, keyID, counterparty), hashOf(data))

/**
 * Whether `counterparty` made the signature for the holder of `rootKey`. Pass `ANYONE` as the root key for a signature
 * that anyone may check.
 */
export const verifyAs = (
  rootKey: Uint8Array,
  protocolID: ProtocolID,
  keyID: string,
  counterparty: Counterparty,
  data: Uint8Array,
  signature: Uint8Array,
) => verifyHash(childOfPublicKey(rootKey, protocolID, keyID, counterparty), hashOf(data), signature)
