import { registerAsyncCryptoBackend } from '@bsv/sdk'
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
