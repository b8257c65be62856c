// OrdLock v2, the lock of every listing that the wallet makes. An inscription may stand in front of it.
import { fromHex, indexOfBytes, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { keyHashOf } from '../p2pkh.ts'
import { itemAt, type Script, scriptBytes } from '../walk.ts'
import { writeScript } from '../write.ts'
import { payoutBytes, readOutputBytes } from './output-bytes.ts'

const SPLIT_EACH_BYTE = '517f'.repeat(31)
const SPLIT_WHILE_ANY = '76927f'.repeat(31)
const JOIN_BACKWARDS = '7c7e'.repeat(31)

// The contract consists of three parts of script, with a parameter after each of the first two. A buyer pushes the
// preimage, which is the data that a signature of the transaction covers. The contract signs the preimage with a key
// that everybody knows: if that signature is valid, the preimage is the transaction's own. The preimage also holds the
// hash of one output. That output has to be the payment that the seller asks for.
const PROVE_PREIMAGE = fromHex(
  [
    '76009c63', // the last item pushed is 0: a purchase
    '7576ab76aa', // signatures cover what follows the OP_CODESEPARATOR; hash the preimage
    `${SPLIT_EACH_BYTE}${JOIN_BACKWARDS}01007e81`, // the hash as a number
    '00011f80517e93', // plus 2^248: the signature's s
    '21414136d08c5ed2bf3ba048afe6dcaebafeffffffffffffffffffffffffffffff00', // the curve's order n
    '7d97785296789f527952798d94959377', // s mod n, or n - s when that is smaller
    `${SPLIT_WHILE_ANY}${JOIN_BACKWARDS}827c7e`, // big-endian again, after its length
    '23022079be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f8179802', // r is the generator's x
    '7c7e827c7e01307c7e01c37e', // DER, and the scope of the signature
    '2102b405d7f0322a89d0f9f3a98e6f938fdc1c969a8d1382a2bf66a71ae74a1e83b0', // the key that everybody knows
    'ad69',
  ].join(''),
)
const COMPARE_OUTPUT_OR_CANCEL = fromHex(
  [
    'aa7c820128947f7701207f7587', // the payment's hash must equal the hash of outputs in the preimage
    '67519d', // the last item pushed is 1: the seller takes the piece back
    '7b0a6f6c323a63616e63656c88', // the first item pushed is the marker
    '76a9', // and the key has the hash that follows
  ].join(''),
)
const END = fromHex('88ac68')

/** Enough of the contract to recognise it. */
const MARK = PROVE_PREIMAGE.subarray(0, 60)

/** The part that a purchase signs begins this many bytes into the lock, right after the OP_CODESEPARATOR. */
const SIGNED_FROM = 7

/** The first push of an unlocking script that takes a listing back. */
export const V2_CANCEL_MARKER = utf8('ol2:cancel')

/**
 * The lock (hex) of a piece for sale: `cancelAddress` takes it back, and a buyer pays the price to the payment script.
 */
export function lockV2Hex(cancelAddress: string, paymentScriptHex: string, priceSats: number): string {
  const payment = writeScript(payoutBytes(priceSats, fromHex(paymentScriptHex)))
  const cancel = writeScript(keyHashOf(cancelAddress))
  return toHex(joinBytes(PROVE_PREIMAGE, payment, COMPARE_OUTPUT_OR_CANCEL, cancel, END))
}

interface ListingV2 {
  /** The hash (hex) of the key that takes the listing back. */
  readonly sellerPkh: string
  /** Satoshis. */
  readonly price: number
  /** Hex. */
  readonly payoutScript: string
  /** Where the lock begins and ends in the script. */
  readonly offset: number
  readonly end: number
}

/** Reads one push; OP_0 counts as a push of nothing. */
function readParameter(script: Uint8Array, at: number): { data: Uint8Array; end: number } | null {
  const item = itemAt(script, at)
  if (!item || item.op > 0x4e || item.at + item.len > script.length) return null
  const end = item.at + item.len
  return { data: script.subarray(item.at, end), end }
}

const standsAt = (script: Uint8Array, at: number, piece: Uint8Array) =>
  piece.every((byte, i) => script[at + i] === byte)

/** The v2 listing in a script, or null. */
export function decodeV2(lock: Script): ListingV2 | null {
  const script = scriptBytes(lock)
  const offset = indexOfBytes(script, PROVE_PREIMAGE)
  if (offset < 0) return null
  const payment = readParameter(script, offset + PROVE_PREIMAGE.length)
  if (!payment || !standsAt(script, payment.end, COMPARE_OUTPUT_OR_CANCEL)) return null
  const cancel = readParameter(script, payment.end + COMPARE_OUTPUT_OR_CANCEL.length)
  if (cancel?.data.length !== 20 || !standsAt(script, cancel.end, END)) return null
  const payout = readOutputBytes(payment.data)
  return (
    payout && {
      sellerPkh: toHex(cancel.data),
      price: payout.satoshis,
      payoutScript: toHex(payout.lockingScript),
      offset,
      end: cancel.end + END.length,
    }
  )
}

export const isOrdLockV2 = (script: Uint8Array): boolean => indexOfBytes(script, MARK) >= 0

/** The part of a listing's script that the purchase's signature covers. */
export const signedPartOfV2 = (script: Uint8Array, listing: ListingV2): Uint8Array =>
  script.subarray(listing.offset + SIGNED_FROM)
