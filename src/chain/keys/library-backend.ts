import { registerAsyncCryptoBackend, Transaction, Utils } from '@bsv/sdk'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { addToKey, addToPublicKey, multiplyPublicKey, publicKeyOf, signHash, verifyHash } from './curve.ts'

/** Makes the BSV library derive keys and sign with our code. The results are the same, many times faster. */
export function lendCurveToLibrary(): void {
  registerAsyncCryptoBackend({
    preload: async () => {},
    isReady: () => true,
    supportsCrypto: () => true,
    signDigest: async (key, digest) => signHash(key, digest),
    verifyDigest: async (publicKey, digest, signature) => verifyHash(publicKey, digest, signature),
    verifyDigestBatch: async (items) => items.map((item) => verifyHash(item.publicKey, item.digest, item.signature)),
    publicKeyFromPrivate: async (key) => publicKeyOf(key),
    multiplyPublicKey: async (publicKey, scalar) => multiplyPublicKey(publicKey, scalar),
    tweakPublicKeyAdd: async (publicKey, tweak) => addToPublicKey(publicKey, tweak),
    tweakPrivateKeyAdd: async (key, tweak) => addToKey(key, tweak),
  })
}

/**
 * The library reads on behind the end of a payment, until the memory is full, if a few wrong bytes say so. Anybody can
 * send such a payment.
 */
Utils.ReaderUint8Array.prototype.readUInt8 = function () {
  const byte = this.bin[this.pos]
  if (byte === undefined) throw new Failure('damaged', 'That ends too soon.')
  this.pos += 1
  return byte
}

/**
 * The hex of transactions, by their bytes. A payment needs it several times, and copies of a video would fill the
 * memory.
 */
const written = new WeakMap<Uint8Array, string>()

/** The library writes hex so slowly that a payment with a photo of 10 MB stopped the page for seconds. */
Transaction.prototype.toHex = function () {
  const bytes = this.toUint8Array()
  const hex = written.get(bytes) ?? toHex(bytes)
  written.set(bytes, hex)
  return hex
}
Transaction.prototype.toHexEF = function () {
  return toHex(this.toEFUint8Array())
}
