import { hmac } from '@noble/hashes/hmac.js'
import { ripemd160 as ripemd } from '@noble/hashes/legacy.js'
import { sha256 as sha } from '@noble/hashes/sha2.js'
import type { Bytes } from './bytes.ts'

export const sha256 = (bytes: Uint8Array): Bytes => sha(bytes) as Bytes

/** SHA-256 twice: transaction ids, block hashes, Base58Check. */
export const hash256 = (bytes: Uint8Array): Bytes => sha256(sha(bytes))

/** RIPEMD-160 of SHA-256: what a P2PKH address holds. */
export const hash160 = (bytes: Uint8Array): Bytes => ripemd(sha(bytes)) as Bytes

/** HMAC with SHA-256. */
export const hmac256 = (key: Uint8Array, message: Uint8Array): Bytes => hmac(sha, key, message) as Bytes
