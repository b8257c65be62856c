/** Reads a transaction's bytes from front to back; throws when asked for more than there is. */
export class Cursor {
  readonly #bytes: Uint8Array
  #at = 0

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes
  }

  get left(): number {
    return this.#bytes.length - this.#at
  }

  take(length: number): Uint8Array {
    if (length > this.left) throw new RangeError('The transaction ends too early.')
    this.#at += length
    return this.#bytes.slice(this.#at - length, this.#at)
  }

  byte(): number {
    return this.take(1)[0] ?? 0
  }

  /** A number, the highest byte first. */
  big(length: number): bigint {
    return this.take(length).reduce((sum, byte) => (sum << 8n) | BigInt(byte), 0n)
  }

  /** A number, the lowest byte first. */
  little(length: number): bigint {
    return this.take(length).reduceRight((sum, byte) => (sum << 8n) | BigInt(byte), 0n)
  }

  /** Reads `count` things, one after the other. */
  times<T>(count: number | bigint, read: () => T): T[] {
    return Array.from({ length: Number(count) }, read)
  }
}
