// Keys of the ed25519 curve from a seed (SLIP-10).
import { hmac } from '@noble/hashes/hmac.js'
import { sha512 } from '@noble/hashes/sha2.js'
import { type Bytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

/**
 * Half of the unsigned 32-bit range: plain step numbers lie below it, hardened ones from it
 * upwards.
 */
const HARDENED = 0x8000_0000

interface Node {
  key: Bytes
  chainCode: Bytes
}

/**
 * HMAC-SHA512 gives 64 bytes: the first 32 are the key, the rest is the chain code that keys the
 * next step's HMAC.
 */
function nodeOf(hmacKey: Uint8Array, data: Uint8Array): Node {
  const made = hmac(sha512, hmacKey, data) as Bytes
  return { key: made.slice(0, 32), chainCode: made.slice(32) }
}

/** The key at a path such as m/44'/501'/0'/0'. */
export function slip10Ed25519(seed: Uint8Array, path: string): Node {
  const [start, ...steps] = path.trim().split('/')
  if (start !== 'm') throw new Failure('invalid', 'A key path starts at m.')
  return steps.reduce(
    (node, step) => nodeOf(node.chainCode, stepData(node.key, step)),
    nodeOf(utf8('ed25519 seed'), seed),
  )
}

function stepData(key: Uint8Array, step: string): Bytes {
  if (!/^\d+'$/.test(step)) throw new Failure('invalid', "Every step of an ed25519 key path is hardened (ends in ').")
  const number = Number.parseInt(step, 10)
  if (number >= HARDENED) throw new Failure('invalid', 'That key path has a step too large.')
  const data = new Uint8Array(37)
  data.set(key, 1)
  // Written big-endian after the zero byte and the 32-byte key: 44' becomes 0x8000002c. The check
  // above keeps the sum within 32 bits; setUint32 would wrap a larger one.
  new DataView(data.buffer).setUint32(33, number + HARDENED)
  return data
}
