// Files on chain: inscriptions, and files of the B protocol.
import { readEnvelope } from '#chain/scripts/inscriptions/read.ts'
import { pushData, pushText, scriptPushes } from '#chain/scripts/walk.ts'

const B_PROTOCOL = '19HxigV4QyBv3tHpQVcUEQyq1pzZVdoAut'

interface ChainFile {
  type: string
  bytes: Uint8Array
}

/** The file that an output's script holds, or null. */
export function fileIn(script: Uint8Array): ChainFile | null {
  const items = scriptPushes(script)
  const envelope = readEnvelope(script, items)
  if (envelope) {
    const bytes = pushData(script, envelope.body ?? undefined) ?? new Uint8Array()
    return { type: pushText(script, envelope.contentType ?? undefined) || 'application/octet-stream', bytes }
  }
  const at = items.findIndex((item) => pushText(script, item, 64) === B_PROTOCOL)
  const bytes = at < 0 ? null : pushData(script, items[at + 1])
  return bytes && { type: pushText(script, items[at + 2], 200) || 'application/octet-stream', bytes }
}

/**
 * Serves a file as the real servers do. Strangers' pages can run, so whoever shows one has to make sure that it can
 * reach nothing.
 */
export const served = (file: ChainFile | null | undefined): Response | undefined =>
  file
    ? new Response(Uint8Array.from(file.bytes), {
        headers: {
          'content-type': file.type,
          'content-length': String(file.bytes.length),
          'accept-ranges': 'bytes',
          'x-content-type-options': 'nosniff',
          'cross-origin-resource-policy': 'cross-origin',
        },
      })
    : undefined
