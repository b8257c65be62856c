// How a copy of a city is stored: compressed if there is time for that and the browser can do it.
import { fromBase64, toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { asCopy, type DeviceCityCopy, isRecord } from './copy.ts'

export type Envelope = { v: 2; at: number } & (
  | { z: 'json'; body: string }
  /** The body is bytes in the database, and base64 in local storage. */
  | { z: 'gzip'; body: Uint8Array<ArrayBuffer> | string }
)

const canCompress = (): boolean =>
  [globalThis.CompressionStream, globalThis.DecompressionStream, globalThis.Blob, globalThis.Response].every(
    (needed) => typeof needed === 'function',
  )

const through = (body: BlobPart, stream: CompressionStream | DecompressionStream): Response =>
  new Response(new Blob([body]).stream().pipeThrough(stream))

export const plainEnvelope = (copy: DeviceCityCopy): Envelope => ({
  v: 2,
  at: copy.at,
  z: 'json',
  body: JSON.stringify(copy),
})

export async function packedEnvelope(copy: DeviceCityCopy): Promise<Envelope> {
  const plain = plainEnvelope(copy)
  if (!canCompress()) return plain
  try {
    const packed = await through(plain.body as string, new CompressionStream('gzip')).arrayBuffer()
    return { v: 2, at: copy.at, z: 'gzip', body: new Uint8Array(packed) }
  } catch {
    return plain
  }
}

/** The envelope as text, because local storage takes nothing else. */
export const envelopeText = (envelope: Envelope): string =>
  JSON.stringify({
    ...envelope,
    body: typeof envelope.body === 'string' ? envelope.body : toBase64(envelope.body),
  })

async function textIn({ z, body }: Readonly<Record<string, unknown>>): Promise<string> {
  if (z !== 'gzip') return String(body)
  if (!canCompress()) throw new Failure('damaged', 'it is compressed, and this device cannot open it')
  const bytes = typeof body === 'string' ? fromBase64(body) : new Uint8Array(body as Uint8Array<ArrayBuffer>)
  return through(bytes, new DecompressionStream('gzip')).text()
}

/** Opens a stored envelope and returns the copy in it. If there is none, fails with the reason. */
export async function openDeviceEnvelope(envelope: unknown): Promise<DeviceCityCopy> {
  const copy = isRecord(envelope) ? asCopy(parseJson(await textIn(envelope))) : null
  if (!copy) throw new Failure('damaged', 'it is not a city')
  return copy
}
