// Reads and writes outputs as a transaction holds them, in bytes. A listing's script uses the same form for the payment
// that the listing asks for.
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { varIntBytes } from '../../tx/beef.ts'

interface Payout {
  readonly satoshis: number
  readonly lockingScript: Uint8Array
}

export function outputBytes(satoshis: number, lockingScript: Uint8Array): Bytes {
  const amount = new DataView(new ArrayBuffer(8))
  amount.setBigUint64(0, BigInt(satoshis), true)
  return joinBytes(new Uint8Array(amount.buffer), Uint8Array.from(varIntBytes(lockingScript.length)), lockingScript)
}

/** The payment that a listing asks for. */
export function payoutBytes(priceSats: number, lockingScript: Uint8Array): Bytes {
  if (!Number.isSafeInteger(priceSats) || priceSats < 1)
    throw new Failure('invalid', 'A price must be a whole number of satoshis above zero.')
  return outputBytes(priceSats, lockingScript)
}

/** The output in these bytes; null if the bytes are not exactly one output. */
export function readOutputBytes(bytes: Uint8Array): Payout | null {
  if (bytes.length < 9) return null
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const first = view.getUint8(8)
  const size = first < 0xfd ? 1 : first === 0xfd ? 3 : first === 0xfe ? 5 : 9
  if (size === 9 || bytes.length < 8 + size) return null
  const length = size === 1 ? first : size === 3 ? view.getUint16(9, true) : view.getUint32(9, true)
  if (bytes.length !== 8 + size + length) return null
  return { satoshis: Number(view.getBigUint64(0, true)), lockingScript: bytes.subarray(8 + size) }
}
