// Many blocks without payments, between the first block and the faucet's: the land has a district for each block. Only
// their hashes are worked out ahead; a block and its transaction are made when somebody asks for them.
import { createHash } from 'node:crypto'
import { toHex, utf8 } from '#common/bytes.ts'
import { firstTransaction, headerBytes } from './block.ts'
import type { Block, Payment } from './records.ts'

const BLOCK_SECONDS = 600
const DIGITS = 9

const sha256 = (bytes: Uint8Array): Buffer => createHash('sha256').update(bytes).digest()
const shown = (hash: Uint8Array): string => toHex(Uint8Array.from(hash).reverse())

export class EmptyBlocks {
  readonly count: number
  readonly #first: Block
  readonly #hashes: Uint8Array
  readonly #transaction: Uint8Array
  readonly #noteAt: number

  /** `count` blocks on top of `first`. */
  constructor(first: Block, count: number, reward: readonly Payment[]) {
    const note = '0'.repeat(DIGITS)
    this.count = count
    this.#first = first
    this.#transaction = firstTransaction(note, reward).toUint8Array()
    this.#noteAt = Buffer.from(this.#transaction).indexOf(utf8(note))
    this.#hashes = new Uint8Array(32 * (count + 1))

    const header = headerBytes({ ...first, version: 1, previous: first.hash, nonce: 0 })
    const time = new DataView(header.buffer)
    this.#hashes.set(header.subarray(4, 36))
    for (let height = 1; height <= count; height++) {
      header.set(this.#hashes.subarray(32 * (height - 1), 32 * height), 4)
      header.set(sha256(sha256(this.transaction(height))), 36)
      time.setUint32(68, this.#timeOf(height), true)
      this.#hashes.set(sha256(sha256(header)), 32 * height)
    }
  }

  #timeOf(height: number): number {
    return this.#first.time + BLOCK_SECONDS * height
  }

  hash(height: number): string {
    return shown(this.#hashes.subarray(32 * height, 32 * (height + 1)))
  }

  /**
   * The bytes of a block's only transaction; the next call overwrites them. They differ only in the number in their
   * note.
   */
  transaction(height: number): Uint8Array {
    this.#transaction.set(utf8(String(height).padStart(DIGITS, '0')), this.#noteAt)
    return this.#transaction
  }

  header(height: number): Omit<Block, 'txs'> {
    return {
      height,
      version: 1,
      bits: this.#first.bits,
      nonce: 0,
      hash: this.hash(height),
      previous: this.hash(height - 1),
      merkleRoot: shown(sha256(sha256(this.transaction(height)))),
      time: this.#timeOf(height),
    }
  }
}
