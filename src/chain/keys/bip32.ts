/*
 * Derives private keys from a seed, one path step at a time, as BIP-32 describes. The seed and
 * each step go through HMAC-SHA512: the first 32 bytes lead to a key, the last 32 are the chain
 * code for the next step down. A call to `at` checks the path, walks to the parent through the
 * stored branches, then computes the last step anew.
 */
import { hmac } from '@noble/hashes/hmac.js'
import { sha512 } from '@noble/hashes/sha2.js'
import { type Bytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { addToKey, publicKeyOf } from './curve.ts'

const HARDENED = 0x8000_0000
const PATH = /^m(\/\d+'?)*$/

/**
 * A key of a BIP-32 tree. It remembers the branches below it, so that each further address of a branch takes only one
 * step.
 */
export class HdKey {
  readonly key: Bytes
  readonly chainCode: Bytes
  readonly #branches = new Map<string, HdKey>()
  #publicKey: Bytes | undefined

  private constructor(key: Bytes, chainCode: Bytes) {
    this.key = key
    this.chainCode = chainCode
  }

  static fromSeed(seed: Uint8Array): HdKey {
    const made = hmac(sha512, utf8('Bitcoin seed'), seed) as Bytes
    return new HdKey(made.slice(0, 32), made.slice(32))
  }

  get publicKey(): Bytes {
    this.#publicKey ??= publicKeyOf(this.key)
    return this.#publicKey
  }

  /** The key at a path such as m/44'/236'/0'/0/7. */
  at(path: string): HdKey {
    const clean = path.trim()
    if (!PATH.test(clean)) throw notAPath(path)
    if (clean === 'm') return this
    // Only branches are stored. For m/44'/236'/0'/0/7 the map keeps the four paths down to
    // m/44'/236'/0'/0, while step 7 is computed at each call.
    const last = clean.lastIndexOf('/')
    return this.#branch(clean.slice(0, last)).#child(clean.slice(last + 1), path)
  }

  #branch(path: string): HdKey {
    if (path === 'm') return this
    const known = this.#branches.get(path)
    if (known) return known
    const last = path.lastIndexOf('/')
    const branch = this.#branch(path.slice(0, last)).#child(path.slice(last + 1), path)
    this.#branches.set(path, branch)
    return branch
  }

  #child(step: string, path: string): HdKey {
    const hardened = step.endsWith("'")
    const index = Number.parseInt(step, 10)
    if (index >= HARDENED) throw notAPath(path)
    const data = new Uint8Array(37)
    // Byte 0 stays zero before a 32-byte private key, while a public key fills all 33 bytes, so
    // the index starts at byte 33 either way.
    if (hardened) data.set(this.key, 1)
    else data.set(this.publicKey)
    // Big-endian, the default of `setUint32`. Step 44' is written as 0x8000002c.
    new DataView(data.buffer).setUint32(33, hardened ? index + HARDENED : index)
    const made = hmac(sha512, this.chainCode, data) as Bytes
    return new HdKey(addToKey(this.key, made.subarray(0, 32)), made.slice(32))
  }
}

const notAPath = (path: string): Failure => new Failure('invalid', `Not a valid derivation path: ${path}`)

/** The private key at a path below the root. */
export const derivePath = (root: HdKey, path: string): Bytes => root.at(path).key
