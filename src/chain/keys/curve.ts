// The curve secp256k1, compiled to WebAssembly: makes and checks the wallet's public keys and signatures. A `key` is a
// private one, 32 bytes.
import { instantiateSecp256k1, type Secp256k1 } from '@bitauth/libauth'
import type { Bytes } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'

const begin = () => instantiateSecp256k1(randomBytes(32))

/**
 * In Safari, WebAssembly fails now and then ("Out of bounds memory access"), and does the same work the next time. If
 * it fails at the beginning, no wallet can be opened until the page is loaded again.
 */
const orAgain =
  (work: (...args: never[]) => unknown) =>
  (...args: never[]) => {
    try {
      return work(...args)
    } catch {
      return work(...args)
    }
  }

const curve = Object.fromEntries(
  Object.entries(await begin().catch(begin)).map(([name, work]) => [name, orAgain(work)]),
) as unknown as Secp256k1

/** Returns what the library made. If the library failed, `answer` is its error message, which is thrown. */
function made(answer: Uint8Array | string): Bytes {
  if (typeof answer === 'string') throw new RangeError(answer)
  return answer as Bytes
}

export const isKey = (bytes: Uint8Array): boolean => bytes.length === 32 && curve.validatePrivateKey(bytes)

export const isPublicKey = (bytes: Uint8Array): boolean =>
  (bytes.length === 33 || bytes.length === 65) && curve.validatePublicKey(bytes)

export const publicKeyOf = (key: Uint8Array, compressed = true): Bytes =>
  made(compressed ? curve.derivePublicKeyCompressed(key) : curve.derivePublicKeyUncompressed(key))

export const compress = (publicKey: Uint8Array): Bytes => made(curve.compressPublicKey(publicKey))
export const uncompress = (publicKey: Uint8Array): Bytes => made(curve.uncompressPublicKey(publicKey))

/** A DER signature (low S) of a 32-byte hash. The same key and hash always give the same signature (RFC 6979). */
export const signHash = (key: Uint8Array, hash: Uint8Array): Bytes => made(curve.signMessageHashDER(key, hash))

/** A signature of a 32-byte hash as r and s, 64 bytes. */
export const signCompact = (key: Uint8Array, hash: Uint8Array): Bytes => made(curve.signMessageHashCompact(key, hash))

export function signRecoverable(key: Uint8Array, hash: Uint8Array): { signature: Bytes; recovery: number } {
  const signed = curve.signMessageHashRecoverableCompact(key, hash)
  if (typeof signed === 'string') throw new RangeError(signed)
  return { signature: signed.signature as Bytes, recovery: signed.recoveryId }
}

/** Whether a DER signature (low or high S) fits this hash and public key; false for anything malformed. */
export function verifyHash(publicKey: Uint8Array, hash: Uint8Array, signature: Uint8Array): boolean {
  const normal = curve.normalizeSignatureDER(signature)
  return typeof normal !== 'string' && isPublicKey(publicKey) && curve.verifySignatureDERLowS(normal, publicKey, hash)
}

/** Whether a 64-byte signature (r and s) fits this hash and public key; false for anything malformed. */
export const verifyCompact = (publicKey: Uint8Array, hash: Uint8Array, signature: Uint8Array): boolean =>
  signature.length === 64 && isPublicKey(publicKey) && curve.verifySignatureCompact(signature, publicKey, hash)

/** The compressed public key of whoever made a compact signature. */
export function recoverPublicKey(signature: Uint8Array, recovery: number, hash: Uint8Array): Bytes {
  if (recovery !== 0 && recovery !== 1 && recovery !== 2 && recovery !== 3) throw new RangeError('Not a recovery id.')
  return made(curve.recoverPublicKeyCompressed(signature, recovery, hash))
}

/** The private key plus a tweak. */
export const addToKey = (key: Uint8Array, tweak: Uint8Array): Bytes => made(curve.addTweakPrivateKey(key, tweak))

/** The public key that belongs to the result of `addToKey`, made without the private key. */
export const addToPublicKey = (publicKey: Uint8Array, tweak: Uint8Array): Bytes =>
  made(curve.addTweakPublicKeyCompressed(publicKey, tweak))

/** The point that two parties share: one's public key times the other's private key. */
export const multiplyPublicKey = (publicKey: Uint8Array, key: Uint8Array, compressed = true): Bytes =>
  made((compressed ? curve.mulTweakPublicKeyCompressed : curve.mulTweakPublicKeyUncompressed)(publicKey, key))
