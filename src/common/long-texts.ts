// Turns megabytes of text into bytes, and bytes into Base64, in steps between which the page can draw.
import { type Bytes, joinBytes, toBase64, utf8 } from './bytes.ts'
import { breather } from './clock.ts'

const UTF8_STEP = 262_144
/** A multiple of three, so that only the last step can end in padding. */
const BASE64_STEP = 3 * 65_536

export async function longUtf8(text: string): Promise<Bytes> {
  const breathe = breather()
  const parts: Bytes[] = []
  for (let i = 0; i < text.length; ) {
    const end = i + UTF8_STEP
    // Keep the two halves of an emoji together.
    const next = /[\ud800-\udbff]/.test(text.charAt(end - 1)) ? end - 1 : end
    parts.push(utf8(text.slice(i, next)))
    i = next
    await breathe()
  }
  return joinBytes(...parts)
}

export async function longBase64(bytes: Uint8Array): Promise<string> {
  const breathe = breather()
  let text = ''
  for (let i = 0; i < bytes.length; i += BASE64_STEP) {
    text += toBase64(bytes.subarray(i, i + BASE64_STEP))
    await breathe()
  }
  return text
}
