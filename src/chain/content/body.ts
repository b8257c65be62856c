// Reads only as much of an answer as is wanted, and drops the rest.
import { parseJson } from '#common/json.ts'

async function* chunksOf(answer: Response): AsyncGenerator<Uint8Array> {
  const reader = answer.body?.getReader()
  if (!reader) return
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) yield chunk.value
  } finally {
    // If the body was read to its end, this does nothing.
    await reader.cancel().catch(() => {})
  }
}

export const leaveBody = (answer: Response): Promise<void> => answer.body?.cancel().catch(() => {}) ?? Promise.resolve()

/** The first characters of a text. */
export async function firstText(answer: Response, length: number): Promise<string> {
  const decoder = new TextDecoder()
  let text = ''
  for await (const chunk of chunksOf(answer)) {
    text += decoder.decode(chunk, { stream: true })
    if (text.length >= length) break
  }
  return text.slice(0, length)
}

const SHORT_MAX = 1_000_000

/**
 * The JSON of a short answer; undefined if the answer is long or not JSON. Use this for hosts that a stranger may have
 * chosen: a compressed answer of one megabyte can grow to a gigabyte, and crash the page.
 */
export const shortJson = async (answer: Response): Promise<unknown> => parseJson(await firstText(answer, SHORT_MAX))

/**
 * The bytes of an answer, or null if there are more than `most`. If `enough` returns true for the first chunk, returns
 * only that chunk.
 */
export async function bytesUpTo(
  answer: Response,
  most: number,
  enough: (start: Uint8Array) => boolean = () => false,
): Promise<Uint8Array<ArrayBuffer> | null> {
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of chunksOf(answer)) {
    chunks.push(chunk)
    size += chunk.length
    if (size > most) return null
    if (chunks.length === 1 && enough(chunk)) break
  }
  const bytes = new Uint8Array(size)
  let at = 0
  for (const chunk of chunks) {
    bytes.set(chunk, at)
    at += chunk.length
  }
  return bytes
}
