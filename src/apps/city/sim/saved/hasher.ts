// A 32-bit hash (FNV-1a) that is fed numbers, texts and arrays byte by byte.

const PRIME = 16777619
const WORD = 2 ** 32

export class StateHasher {
  private hash = 2166136261

  /** Feeds a number as its 64-bit two's complement, low byte first. */
  number(n: number): void {
    this.word(n)
    this.word(Math.floor(n / WORD))
  }

  private word(n: number): void {
    let { hash } = this
    hash = Math.imul(hash ^ (n & 255), PRIME)
    hash = Math.imul(hash ^ ((n >>> 8) & 255), PRIME)
    hash = Math.imul(hash ^ ((n >>> 16) & 255), PRIME)
    this.hash = Math.imul(hash ^ (n >>> 24), PRIME)
  }

  numbers(...list: readonly number[]): void {
    for (const one of list) this.number(one)
  }

  /** Feeds a text's length, then two bytes for each UTF-16 unit, the low one first. */
  text(text: string): void {
    this.number(text.length)
    for (let at = 0; at < text.length; at++) {
      const unit = text.charCodeAt(at)
      this.hash = Math.imul(Math.imul(this.hash ^ (unit & 255), PRIME) ^ (unit >> 8), PRIME)
    }
  }

  texts(list: readonly string[]): void {
    this.number(list.length)
    for (const one of list) this.text(one)
  }

  bytes(bytes: Uint8Array): void {
    this.number(bytes.length)
    let { hash } = this
    for (let at = 0; at < bytes.length; at++) hash = Math.imul(hash ^ (bytes[at] ?? 0), PRIME)
    this.hash = hash
  }

  ids(ids: Int32Array): void {
    this.number(ids.length)
    for (let at = 0; at < ids.length; at++) this.number(ids[at] ?? 0)
  }

  /** Eight hex digits. */
  digest(): string {
    return (this.hash >>> 0).toString(16).padStart(8, '0')
  }
}
