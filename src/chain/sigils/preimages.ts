// Finds the bytes that open a version-1 Sigil. The Sigil's lock holds their hash.
import { type Bytes, fromHex, isHex, toHex, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { pushData, scriptBytes, scriptPushes } from '../scripts/walk.ts'
import type { SigilMetadata } from './script.ts'

const SIZE_MAX = 520

/** A transaction as `readTxHex` returns it. */
interface Spending {
  readonly inputs: readonly { readonly unlock: string }[]
}

const tables = new WeakMap<Spending, Map<string, Uint8Array>>()

/** The data that the unlocking scripts of a transaction push, by its hash. */
function pushesOf(transaction: Spending): Map<string, Uint8Array> {
  const known = tables.get(transaction)
  if (known) return known
  const table = new Map<string, Uint8Array>()
  for (const { unlock } of transaction.inputs) {
    const script = scriptBytes(unlock)
    for (const item of scriptPushes(script)) {
      const data = item.len <= SIZE_MAX ? pushData(script, item) : null
      if (data?.length) table.set(toHex(hash160(data)), data)
    }
  }
  tables.set(transaction, table)
  return table
}

/** The bytes with this hash, if an input of the transaction revealed them, or null. */
export const pushByHash = (transaction: Spending, hash: string): Uint8Array | null =>
  pushesOf(transaction).get(hash.toLowerCase()) ?? null

const matching = (bytes: Bytes, hash: string): Bytes | null =>
  toHex(hash160(bytes)) === hash.toLowerCase() ? bytes : null

/** The bytes with this hash, if they spell the name of the Sigil, its series or its collection; else null. */
export function nameByHash(metadata: SigilMetadata, hash: string): Bytes | null {
  for (const name of [metadata.collection, metadata.collectionName, metadata.name, metadata.series]) {
    const found = typeof name === 'string' ? matching(utf8(name), hash) : null
    if (found) return found
  }
  return null
}

/** The bytes of a hex text if they have this hash, or null. */
export function preimageFor(hexText: string, hash: string): Bytes | null {
  const hex = hexText.trim()
  return isHex(hex) && hex.length <= 2 * SIZE_MAX ? matching(fromHex(hex), hash) : null
}
