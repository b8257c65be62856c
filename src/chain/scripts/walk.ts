// Reads the items of scripts. Never throws, because scripts come from strangers.
import { fromHex, fromUtf8 } from '#common/bytes.ts'
import { OP } from './opcodes.ts'

/** A script as hex or as bytes. */
export type Script = string | Uint8Array

const NOTHING = new Uint8Array(0)

/** The script's bytes; none if the text is not hex. */
export function scriptBytes(script: Script): Uint8Array {
  if (typeof script !== 'string') return script
  try {
    return fromHex(script)
  } catch {
    return NOTHING
  }
}

/** One item of a script: its opcode and, for a push, where its data begins and how long it claims to be. */
export interface ScriptItem {
  readonly op: number
  readonly at: number
  readonly len: number
}

/** Whether the item pushes data; OP_0 and the small numbers count as opcodes. */
export const isPush = (item: ScriptItem | undefined): item is ScriptItem =>
  item !== undefined && item.op > 0 && item.op <= OP.PUSHDATA4

/** The item at a position; null at the script's end and where the length of a push is cut off. */
export function itemAt(script: Uint8Array, position: number): ScriptItem | null {
  const op = script[position]
  if (op === undefined) return null
  let at = position + 1
  if (op < OP.PUSHDATA1) return { op, at, len: op }
  if (op > OP.PUSHDATA4) return { op, at, len: 0 }
  const size = 1 << (op - OP.PUSHDATA1)
  if (at + size > script.length) return null
  let len = 0
  for (let i = size - 1; i >= 0; i--) len = len * 256 + (script[at + i] ?? 0)
  at += size
  return { op, at, len }
}

/**
 * The most items of a script to read. Scripts that matter to the wallet have far fewer, but a stranger's script may
 * have many millions, and each item takes memory.
 */
const ITEMS_MAX = 100_000

/** The items of a script, opcodes as well as pushes. The data of the last push may run past the end. */
export function scriptPushes(script: Uint8Array, from = 0): ScriptItem[] {
  const items: ScriptItem[] = []
  for (let item = itemAt(script, from); item && items.length < ITEMS_MAX; item = itemAt(script, item.at + item.len))
    items.push(item)
  return items
}

/** What a push holds (a view into the script), or null for an opcode and for data that runs past the script's end. */
export function pushData(script: Uint8Array, item: ScriptItem | undefined): Uint8Array | null {
  return isPush(item) && item.at + item.len <= script.length ? script.subarray(item.at, item.at + item.len) : null
}

/** What a push holds, as UTF-8 text; null as for `pushData`, and when it is longer than `cap` bytes. */
export function pushText(script: Uint8Array, item: ScriptItem | undefined, cap = 4096): string | null {
  const data = item && item.len <= cap ? pushData(script, item) : null
  return data && fromUtf8(data)
}
