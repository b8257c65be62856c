// Megabytes of text, to bytes and back into text, in steps between which the page draws.
import { type Bytes, joinBytes, toBase64, utf8 } from './bytes.ts'
import { breather } from './clock.ts'

const UTF8_STEP = 262_144
/** A multiple of three: no step ends in padding but the last. */
const BASE64_STEP = 3 * 65_536

export async function longUtf8(text: string): Promise<Bytes> {
  const breathe = breather()
  const parts: Bytes[] = []
  for (let i = 0; i < text.length; ) {
    const end = i + UTF8_STEP
    // The two halves of an emoji stay together.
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
