// Writes scripts from opcodes and data.
import { type Bytes, joinBytes, utf8 } from '#common/bytes.ts'
import { OP } from './opcodes.ts'

function pushPrefix(length: number): number[] {
  if (length < OP.PUSHDATA1) return [length]
  if (length < 0x100) return [OP.PUSHDATA1, length]
  if (length < 0x10000) return [OP.PUSHDATA2, length & 0xff, length >>> 8]
  return [OP.PUSHDATA4, length & 0xff, (length >>> 8) & 0xff, (length >>> 16) & 0xff, length >>> 24]
}

/** How many bytes a push of `length` bytes takes in a script. */
export const pushSize = (length: number): number => pushPrefix(length).length + length

/** An opcode, or data to push: bytes, or text as UTF-8. */
export type ScriptPart = number | string | Uint8Array

/**
 * A script of opcodes and pushes. The length alone decides how data is pushed: the byte 01 becomes 01 01, never OP_1,
 * and no data becomes OP_0.
 *
 * `writeScript(OP.FALSE, OP.RETURN, 'hello')` → 00 6a 05 68656c6c6f
 */
export function writeScript(...items: readonly ScriptPart[]): Bytes {
  const parts = items.flatMap((item) => {
    if (typeof item === 'number') return Uint8Array.of(item)
    const data = typeof item === 'string' ? utf8(item) : item
    return [Uint8Array.from(pushPrefix(data.length)), data]
  })
  return joinBytes(...parts)
}
