// Addresses of witness programs (BIP-173, and BIP-350 from version 1 on).
import { bech32, bech32m } from '@scure/base'
import type { Bytes } from '#common/bytes.ts'

/** The address of a version 0 program. */
export const segwitAddress = (prefix: string, program: Uint8Array): string =>
  bech32.encode(prefix, [0, ...bech32.toWords(program)])

/** The version and program in an address of this prefix, or null. */
export function readSegwitAddress(prefix: string, text: string): { version: number; program: Bytes } | null {
  const old = bech32.decodeUnsafe(text)
  const read = old ?? bech32m.decodeUnsafe(text)
  if (read?.prefix !== prefix) return null
  const [version = 17, ...words] = read.words
  const program = bech32.fromWordsUnsafe(words)
  if (!program || version > 16 || (version === 0) !== Boolean(old)) return null
  const fits = version === 0 ? [20, 32].includes(program.length) : program.length >= 2 && program.length <= 40
  return fits ? { version, program: program as Bytes } : null
}
