// Keeps raw transactions in memory, oldest first. If all of them together take too many characters, drops old ones.
import { now } from '#common/clock.ts'

const LIMIT_CHARS = 134_217_728
const TRIM_TO = 0.8
const TRIM_GAP_MS = 5_000
const FRESH_KEEP_MS = 600_000
const OWN_KEEP_MS = 86_400_000
const REFRESH_AFTER_MS = 60_000

interface Entry {
  readonly hex: string
  /** When the entry was stored or last refreshed. */
  readonly at: number
  /** Whether the wallet made the transaction or was handed it directly. The explorer may not have it yet. */
  readonly own: boolean
}

export class TxCache {
  private readonly entries = new Map<string, Entry>()
  private readonly limit: number
  private chars = 0
  private trimmedAt = 0

  constructor(limit = LIMIT_CHARS) {
    this.limit = limit
  }

  keep(txid: string, hex: string, own = false): void {
    const wasOwn = this.entries.get(txid)?.own ?? false
    this.drop(txid)
    this.entries.set(txid, { hex, at: now(), own: own || wasOwn })
    this.chars += hex.length
    if (this.chars <= this.limit || now() - this.trimmedAt <= TRIM_GAP_MS) return
    this.trimmedAt = now()
    this.trim()
  }

  drop(txid: string): void {
    this.chars -= this.entries.get(txid)?.hex.length ?? 0
    this.entries.delete(txid)
  }

  has(txid: string): boolean {
    return this.entries.has(txid)
  }

  peek(txid: string): string | undefined {
    return this.entries.get(txid)?.hex
  }

  /** The transaction's hex, if it is kept. Reading a transaction makes it count as recent again. */
  read(txid: string): string | undefined {
    const entry = this.entries.get(txid)
    if (entry && now() - entry.at > REFRESH_AFTER_MS) {
      this.entries.delete(txid)
      this.entries.set(txid, { ...entry, at: now() })
    }
    return entry?.hex
  }

  /** All transactions, oldest first. */
  dump(): [txid: string, hex: string][] {
    return [...this.entries].map(([txid, { hex }]) => [txid, hex])
  }

  size(): { count: number; chars: number } {
    return { count: this.entries.size, chars: this.chars }
  }

  private trim(): void {
    for (const [txid, { at, own }] of this.entries) {
      if (this.chars <= this.limit * TRIM_TO) return
      if (now() - at >= (own ? OWN_KEEP_MS : FRESH_KEEP_MS)) this.drop(txid)
    }
  }
}
