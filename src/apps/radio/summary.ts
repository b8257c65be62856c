// Reads what a transaction says. The reading is strict, because the transaction came through the air, or from
// somebody's clipboard.
import { addressOfHash } from '#chain/keys/address.ts'
import { txidOf } from '#chain/tx/read.ts'
import { Failure } from '#common/errors.ts'

export interface TxOutput {
  readonly satoshis: number
  /** The address that the output pays; null if it is not a plain payment to an address. */
  readonly to: string | null
  readonly isData: boolean
}

export interface TxSummary {
  readonly txid: string
  readonly inputs: number
  readonly outputs: readonly TxOutput[]
  /**
   * The sum of all outputs, in satoshis. It includes any change that goes back to the payer.
   */
  readonly total: number
  readonly bytes: number
}

const NOT_WHOLE = 'That is not a whole transaction.'
const NONE = 'That is not a transaction.'
const MOST_PARTS = 10_000

/** Reads the bytes one field after the other. */
function reader(bytes: Uint8Array) {
  // The bytes may be a part of a larger buffer, so the view has to start at their own offset.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let at = 0
  // Checks that the bytes are there, moves past them, and returns where they began. Every read
  // goes through this, so none reaches beyond the end.
  const take = (length: number) => {
    if (at + length > bytes.length) throw new Failure('invalid', NOT_WHOLE)
    at += length
    return at - length
  }
  const long = () => Number(view.getBigUint64(take(8), true))
  // A number below 253 is its own byte; 253, 254 and 255 announce 2, 4 or 8 more, low byte first.
  // So 253, 0x2c, 0x01 is 300.
  const size = () => {
    const first = view.getUint8(take(1))
    if (first < 253) return first
    return first === 253 ? view.getUint16(take(2), true) : first === 254 ? view.getUint32(take(4), true) : long()
  }
  return {
    skip: (length: number) => void take(length),
    long,
    script: () => {
      const length = size()
      const start = take(length)
      return bytes.subarray(start, start + length)
    },
    count: () => {
      const count = size()
      // The limit applies before any list is made, so a few bytes can't ask for billions of
      // outputs.
      if (count < 1 || count > MOST_PARTS) throw new Failure('invalid', NONE)
      return count
    },
    left: () => bytes.length - at,
  }
}

export function readSummary(bytes: Uint8Array): TxSummary {
  const read = reader(bytes)
  read.skip(4)
  const inputs = read.count()
  for (let i = 0; i < inputs; i++) {
    read.skip(36)
    read.script()
    read.skip(4)
  }
  // Arguments are evaluated from left to right, so the amount is read before the script, as they
  // are stored.
  const outputs = Array.from({ length: read.count() }, () => outputOf(read.long(), read.script()))
  read.skip(4)
  if (read.left() > 0) throw new Failure('invalid', 'That is not a transaction: there is more after it.')
  const total = outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)
  return { txid: txidOf(bytes), inputs, outputs, total, bytes: bytes.length }
}

function outputOf(satoshis: number, script: Uint8Array): TxOutput {
  // Three fixed bytes, a hash of 20 and two more fixed bytes make 25; the hash is bytes 3 to 22.
  const isPlain =
    script.length === 25 &&
    [0x76, 0xa9, 0x14].every((byte, i) => script[i] === byte) &&
    script[23] === 0x88 &&
    script[24] === 0xac
  const isData = script[0] === 0x6a || (script[0] === 0 && script[1] === 0x6a)
  return { satoshis, to: isPlain ? addressOfHash(script.slice(3, 23)) : null, isData }
}
