// Calculates with the points of the curve secp256k1, for secret ballots. `keys/curve.ts` multiplies points much faster
// than `@noble/curves`, but can't add two points. So `@noble/curves` does that.
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'
import { multiplyPublicKey, uncompress } from '../keys/curve.ts'

const Curve = secp256k1.Point
export type Point = InstanceType<typeof Curve>
/** A number modulo the group's order. */
export type Scalar = bigint

export const G = Curve.BASE
export const INFINITY = Curve.ZERO
const ORDER = Curve.Fn.ORDER
const INFINITY_TEXT = '0'.repeat(66)

export const reduce = (value: bigint): Scalar => ((value % ORDER) + ORDER) % ORDER

/** `scalar` times the point. */
export function times(point: Point, scalar: Scalar): Point {
  const by = reduce(scalar)
  if (by === 0n || point.is0()) return INFINITY
  return Curve.fromBytes(multiplyPublicKey(point.toBytes(false), bytesOf(by), false))
}

export const sum = (points: readonly Point[]): Point => points.reduce((total, point) => total.add(point), INFINITY)

const bytesOf = (scalar: Scalar) => fromHex(scalar.toString(16).padStart(64, '0'))

/** 66 hex digits: "02" or "03" and x; zeros for infinity. */
export const pointText = (point: Point): string => (point.is0() ? INFINITY_TEXT : point.toHex(true))

export function readPoint(text: string | undefined): Point {
  if (!text || text === INFINITY_TEXT) return INFINITY
  try {
    // Any prefix other than 02 (even) is read as 03 (odd).
    const prefix = text.startsWith('02') ? '02' : '03'
    return Curve.fromBytes(uncompress(fromHex(prefix + text.slice(2))))
  } catch {
    throw new Failure('invalid', 'point not on curve')
  }
}

/**
 * Reads a public key, and refuses the point at infinity: such a key would hide nothing, and anybody could sign for it.
 */
export function readKeyPoint(text: string | undefined): Point {
  const point = readPoint(text)
  if (point.is0()) throw new Failure('invalid', 'point not on curve')
  return point
}

export const scalarText = (scalar: Scalar): string => scalar.toString(16)

export function readScalar(text: string): Scalar {
  if (!/^[0-9a-f]+$/i.test(text)) throw new Failure('invalid', 'not a number')
  return BigInt(`0x${text}`)
}

export const randomScalar = (): Scalar => reduce(BigInt(`0x${toHex(randomBytes(32))}`)) || 1n

export const hashHex = (data: string | Uint8Array): string =>
  toHex(sha256(typeof data === 'string' ? utf8(data) : data))

/** Makes the challenge of a proof or token by hashing the parts. Their order is part of the format. */
export const hashToScalar = (...parts: readonly string[]): Scalar => reduce(BigInt(`0x${hashHex(parts.join('|'))}`))
