import { Beef, Transaction, Utils } from '@bsv/sdk'
import { fromHex, isHex } from '#common/bytes.ts'
import { Refusal } from './refusal.ts'

const startsWith = (bytes: Uint8Array, hex: string, at = 0) => fromHex(hex).every((byte, i) => bytes[at + i] === byte)

const isExtended = (bytes: Uint8Array) => startsWith(bytes, '0000000000ef', 4)
const isBeef = (bytes: Uint8Array) =>
  startsWith(bytes, '0100beef') || startsWith(bytes, '0200beef') || startsWith(bytes, '01010101')

/** Reads bytes or hex in the plain, extended or BEEF format. Parents come first; the transaction itself comes last. */
export function readTransactions(given: string | Uint8Array): Transaction[] {
  if (typeof given === 'string' && !isHex(given)) throw new Refusal('malformed')
  const bytes = typeof given === 'string' ? fromHex(given) : given
  try {
    if (isBeef(bytes)) return readBeef(bytes)
    return [isExtended(bytes) ? Transaction.fromEF(bytes) : readPlain(bytes)]
  } catch {
    throw new Refusal('malformed')
  }
}

function readPlain(bytes: Uint8Array): Transaction {
  const transaction = Transaction.fromReader(new Utils.ReaderUint8Array(bytes))
  if (transaction.toUint8Array().length !== bytes.length) throw new RangeError('Bytes are left over.')
  return transaction
}

/** Returns only the transactions without a proof, since those with one are on the chain already. */
function readBeef(bytes: Uint8Array): Transaction[] {
  const beef = Beef.fromBinary(bytes)
  beef.sortTxs()
  return beef.txs.flatMap((entry) => (entry.tx && !entry.hasProof ? [entry.tx] : []))
}
