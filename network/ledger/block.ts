/*
 * Turns block fields into the 80 header bytes and their hash, and builds the transaction that
 * opens a block. A ledger starts from the constants for the first block, and later blocks reuse
 * its bits. Hashes are passed around as hex in display order, so their bytes are reversed on the
 * way into a header and again on the way out.
 */
import { LockingScript, Transaction, UnlockingScript } from '@bsv/sdk'
import { type Bytes, fromHex, toHex, utf8 } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import type { Block, Payment } from './records.ts'

export type ChainName = 'main' | 'test'

type Header = Pick<Block, 'version' | 'previous' | 'merkleRoot' | 'time' | 'bits' | 'nonce'>

const NOTHING = '00'.repeat(32)

/**
 * The first blocks of the real networks, by which wallets tell the two apart. Both hold the same single transaction.
 */
export const FIRST_BLOCKS: Record<ChainName, { time: number; nonce: number }> = {
  main: { time: 1231006505, nonce: 2083236893 },
  test: { time: 1296688602, nonce: 414098458 },
}
export const FIRST_BITS = '1d00ffff'
export const FIRST_TRANSACTION =
  '01000000010000000000000000000000000000000000000000000000000000000000000000ffffffff4d04ffff001d0104455468652054696d' +
  '65732030332f4a616e2f32303039204368616e63656c6c6f72206f6e206272696e6b206f66207365636f6e64206261696c6f757420666f7220' +
  '62616e6b73ffffffff0100f2052a01000000434104678afdb0fe5548271967f1a67130b7105cd6a828e03909a67962e0ea1f61deb649f6bc3f' +
  '4cef38c4f35504e51ec112de5c384df7ba0b8d578a4c702b6bf11d5fac00000000'

/**
 * `EmptyBlocks` overwrites the fields at 4, 36 and 68 in place, so these offsets must agree with
 * it.
 */
export function headerBytes(header: Header): Bytes {
  const bytes = new Uint8Array(80)
  const view = new DataView(bytes.buffer)
  view.setUint32(0, header.version, true)
  // The first block has an empty `previous`, which becomes 32 zero bytes.
  bytes.set(fromHex(header.previous || NOTHING).reverse(), 4)
  bytes.set(fromHex(header.merkleRoot).reverse(), 36)
  view.setUint32(68, header.time, true)
  view.setUint32(72, Number.parseInt(header.bits, 16), true)
  view.setUint32(76, header.nonce, true)
  return bytes
}

export const blockHash = (header: Header): string => toHex(hash256(headerBytes(header)).reverse())

/** A block's first transaction, which makes new coins. The note keeps two such transactions from being the same. */
export function firstTransaction(note: string, payments: readonly Payment[]): Transaction {
  const words = utf8(note)
  // The length byte doubles as the opcode that pushes the note, which works for 1 to 75 bytes:
  // nine digits give 09, then the digits.
  const unlockingScript = UnlockingScript.fromBinary([words.length, ...words])
  return new Transaction(
    1,
    [{ sourceTXID: NOTHING, sourceOutputIndex: 0xffffffff, unlockingScript, sequence: 0xffffffff }],
    payments.map(({ script, satoshis }) => ({ satoshis, lockingScript: LockingScript.fromBinary(script) })),
  )
}
