// Reads numbers and bytes out of hex text in place: a transaction of many megabytes is never copied to read one field.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

/** The value of each hex digit by its character code; -1 for every other character. */
const HEX_VALUES = new Int8Array(128).fill(-1)
for (const digit of '0123456789abcdefABCDEF') HEX_VALUES[digit.charCodeAt(0)] = Number.parseInt(digit, 16)

const tooShort = () => new Failure('damaged', 'The transaction ends too soon.')
const notHex = () => new Failure('damaged', 'That is not hex.')

/** The byte written at position `at`, counted in characters. */
function byteAt(hex: string, at: number): number {
  const high = HEX_VALUES[hex.charCodeAt(at)] ?? -1
  const low = HEX_VALUES[hex.charCodeAt(at + 1)] ?? -1
  if ((high | low) < 0) throw at + 2 > hex.length ? tooShort() : notHex()
  return high * 16 + low
}

/** The bytes of a hex text. If there is a `target`, they are written into it from index `at`. */
export function hexToBytes(hex: string, target?: Bytes, at = 0): Bytes {
  if (hex.length % 2 !== 0) throw new Failure('damaged', 'That hex has an odd length.')
  const bytes = target ?? new Uint8Array(hex.length / 2)
  for (let i = 0; i < hex.length; i += 2) bytes[at++] = byteAt(hex, i)
  return bytes
}

/** `count` bytes from position `at` as a little-endian number, exact up to 2^53. */
export function readUintLE(hex: string, at: number, count: number): number {
  let value = 0
  for (let i = count - 1; i >= 0; i--) value = value * 256 + byteAt(hex, at + 2 * i)
  return value
}

/** A variable-length integer and the position after it. */
export function readVarInt(hex: string, at: number): [value: number, next: number] {
  const first = byteAt(hex, at)
  if (first < 0xfd) return [first, at + 2]
  const size = first === 0xfd ? 2 : first === 0xfe ? 4 : 8
  return [readUintLE(hex, at + 2, size), at + 2 + 2 * size]
}

/** Returns the text in lower case. If it already is, no copy is made. */
export const lowerHex = (text: string): string => (/[A-F]/.test(text) ? text.toLowerCase() : text)

/** Reads the txid at position `at`, where its 32 bytes stand in reverse. */
export function readTxid(hex: string, at: number): string {
  if (at + 64 > hex.length) throw tooShort()
  let txid = ''
  for (let i = at + 62; i >= at; i -= 2) txid += hex.slice(i, i + 2)
  return lowerHex(txid)
}

/** Reads bytes that stand after their own length. Returns them as hex, and the position after them. */
export function readVarBytes(hex: string, at: number): [bytes: string, next: number] {
  const [size, from] = readVarInt(hex, at)
  const next = from + 2 * size
  if (next > hex.length) throw tooShort()
  return [hex.slice(from, next), next]
}
