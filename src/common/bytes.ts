// Converts bytes to text and back: hex, UTF-8, Base64.

export type Bytes = Uint8Array<ArrayBuffer>

const hexDigits = Uint8Array.from('0123456789abcdef', (digit) => digit.charCodeAt(0))
const valueOfDigit = new Uint8Array(256).fill(255)
for (const [value, code] of hexDigits.entries()) {
  valueOfDigit[code] = value
  valueOfDigit[String.fromCharCode(code).toUpperCase().charCodeAt(0)] = value
}
const base64Digits = Uint8Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/', (digit) =>
  digit.charCodeAt(0),
)
const PADDING = '='.charCodeAt(0)
const encoder = new TextEncoder()
const decoder = new TextDecoder()
const asciiDecoder = new TextDecoder('latin1')

// Made for speed, like `fromHex`: both handle pictures of many megabytes, and thousands of scripts at a time.
export function toHex(bytes: Uint8Array): string {
  const digits = new Uint8Array(2 * bytes.length)
  for (let i = 0, at = 0; i < bytes.length; i++) {
    const byte = bytes[i] ?? 0
    digits[at++] = hexDigits[byte >> 4] ?? 0
    digits[at++] = hexDigits[byte & 15] ?? 0
  }
  return asciiDecoder.decode(digits)
}

export const isHex = (text: string): boolean => text.length % 2 === 0 && /^[0-9a-f]*$/i.test(text)

/** The bytes of a hex text; throws on anything else. */
export function fromHex(text: string): Bytes {
  const bytes = new Uint8Array(text.length >> 1)
  let wrong = text.length & 1
  for (let i = 0, at = 0; i < bytes.length; i++) {
    const first = text.charCodeAt(at++)
    const second = text.charCodeAt(at++)
    const high = valueOfDigit[first & 255] ?? 255
    const low = valueOfDigit[second & 255] ?? 255
    wrong |= ((first | second) >> 8) | ((high | low) >> 4)
    bytes[i] = (high << 4) | low
  }
  if (wrong) throw new TypeError('Not a hex text.')
  return bytes
}

export const utf8 = (text: string): Bytes => encoder.encode(text)

/** The text of UTF-8 bytes; broken sequences become the replacement character. */
export const fromUtf8 = (bytes: Uint8Array): string => decoder.decode(bytes)

/** `Uint8Array.fromBase64`, which is five times as fast as `atob`. Only newer browsers have it. */
const OwnBase64 = Uint8Array as typeof Uint8Array & { fromBase64?(text: string): Bytes }

export function toBase64(bytes: Uint8Array & { toBase64?(): string }): string {
  if (bytes.toBase64) return bytes.toBase64()
  const digits = new Uint8Array(4 * Math.ceil(bytes.length / 3)).fill(PADDING)
  for (let i = 0, at = 0; i < bytes.length; i += 3) {
    const three = ((bytes[i] ?? 0) << 16) | ((bytes[i + 1] ?? 0) << 8) | (bytes[i + 2] ?? 0)
    const left = bytes.length - i
    digits[at++] = base64Digits[three >> 18] ?? 0
    digits[at++] = base64Digits[(three >> 12) & 63] ?? 0
    if (left > 1) digits[at] = base64Digits[(three >> 6) & 63] ?? 0
    at++
    if (left > 2) digits[at] = base64Digits[three & 63] ?? 0
    at++
  }
  return asciiDecoder.decode(digits)
}

/** The bytes of a Base64 text, plain or URL-safe, padded or not. Skips blanks, and throws on anything else. */
export function fromBase64(text: string): Bytes {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/')
  if (OwnBase64.fromBase64) return OwnBase64.fromBase64(plain)
  const binary = atob(plain)
  const bytes = new Uint8Array(binary.length)
  for (let i = 0; i < bytes.length; i++) bytes[i] = binary.charCodeAt(i)
  return bytes
}

export const toBase64Url = (bytes: Uint8Array): string =>
  toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')

export function joinBytes(...parts: readonly Uint8Array[]): Bytes {
  const joined = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0))
  let at = 0
  for (const part of parts) {
    joined.set(part, at)
    at += part.length
  }
  return joined
}

export const sameBytes = (a: Uint8Array, b: Uint8Array): boolean =>
  a.length === b.length && a.every((byte, i) => byte === b[i])

/** The first place of `wanted` in the bytes, at or after `from`; -1 if it is not there. */
export function indexOfBytes(bytes: Uint8Array, wanted: Uint8Array, from = 0): number {
  const [first = 0] = wanted
  const last = bytes.length - wanted.length
  for (let at = bytes.indexOf(first, from); at >= 0 && at <= last; at = bytes.indexOf(first, at + 1))
    if (wanted.every((byte, i) => bytes[at + i] === byte)) return at
  return -1
}
