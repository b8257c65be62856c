import { fromUtf8 } from '#common/bytes.ts'

/** A script as text; bytes that are not printable ASCII become NUL. */
export const printable = (script: Uint8Array): string =>
  fromUtf8(script.map((byte) => (byte >= 0x20 && byte <= 0x7e ? byte : 0)))

/** The text from the first "{" to the last "}", without NUL characters; null if there are no such braces. */
export function bracedText(text: string): string | null {
  const from = text.indexOf('{')
  const to = text.lastIndexOf('}')
  return from >= 0 && to > from ? text.slice(from, to + 1).replaceAll('\0', '') : null
}
