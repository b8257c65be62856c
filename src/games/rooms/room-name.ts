import { hashCodePoints } from '#common/seeded.ts'

const hex = (hash: number): string => hash.toString(16).padStart(8, '0')

/**
 * Makes a room's name out of a few texts. The same texts always give the same name: ("halls", "abc") is
 * halls-1a47e90b0bb936c5.
 */
export function worldRoomName(prefix: string, ...parts: readonly string[]): string {
  const text = parts.join('\0')
  let second = 5381
  for (const letter of text) second = Math.imul(second ^ (letter.codePointAt(0) ?? 0), 33) >>> 0
  return `${prefix}-${hex(hashCodePoints(text))}${hex(second)}`
}
