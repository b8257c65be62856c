// Reads back what inscriptions hold.
import { fromHex, indexOfBytes, utf8 } from '#common/bytes.ts'
import { OP } from '../opcodes.ts'
import { isPush, pushData, pushText, type ScriptItem } from '../walk.ts'

/** How every envelope begins: OP_FALSE OP_IF "ord". */
const ENVELOPE_START = fromHex('0063036f7264')
const ORD = utf8('ord')

/** The prefix of MAP, the published protocol for labels. It is written as text, although it looks like an address. */
export const MAP_PREFIX = '1PuQa7K62MiKCtssSLKy1kh56WWU7MtUR5'

export const hasEnvelope = (script: Uint8Array): boolean => indexOfBytes(script, ENVELOPE_START) >= 0

interface Envelope {
  readonly contentType: ScriptItem | null
  readonly body: ScriptItem | null
  /** The index of the OP_ENDIF in the list of items; the index of "ord" if there is no OP_ENDIF. */
  readonly end: number
}

/** The first envelope among a script's items, or null. */
export function readEnvelope(script: Uint8Array, items: readonly ScriptItem[]): Envelope | null {
  const start = items.findIndex(
    (item) => item.len === ORD.length && pushData(script, item)?.every((byte, i) => byte === ORD[i]),
  )
  if (start < 0) return null
  let contentType: ScriptItem | null = null
  let body: ScriptItem | null = null
  for (let i = start + 1; i < items.length; i++) {
    const tag = items[i]?.op
    if (tag === OP.ENDIF) return { contentType, body, end: i }
    const value = items[i + 1]
    if ((tag !== OP.ONE && tag !== OP.FALSE) || !isPush(value)) continue
    if (tag === OP.ONE) contentType = value
    else body = value
    i++
  }
  return { contentType, body, end: start }
}

/** The labels (MAP) in a script, from the item with the index `from` on; null if there are none. */
export function readMapSet(
  script: Uint8Array,
  items: readonly ScriptItem[],
  from: number,
): Record<string, string> | null {
  const prefix = items.findIndex(
    (item, i) => i >= from && item.len === MAP_PREFIX.length && pushText(script, item) === MAP_PREFIX,
  )
  if (prefix < 0 || pushText(script, items[prefix + 1], 8) !== 'SET') return null
  const fields = new Map<string, string>()
  for (let i = prefix + 2; isPush(items[i]) && isPush(items[i + 1]); i += 2) {
    const key = pushText(script, items[i], 200)
    if (key === null || key === '|') break
    const value = pushText(script, items[i + 1], 2000)
    if (value !== null) fields.set(key, value)
  }
  return fields.size > 0 ? Object.fromEntries(fields) : null
}
