// Sigils, collectibles older than ordinals: a lock with the owner's key hash, and the Sigil's description after an
// OP_RETURN. To move a Sigil, its owner signs. For version 1, they also reveal the name or id of its collection; for
// version 2, the issuer has to sign, too.
import { fromHex } from '#common/bytes.ts'
import { parseJson } from '#common/json.ts'
import { OP } from '../scripts/opcodes.ts'
import { itemAt } from '../scripts/walk.ts'

export interface SigilScript {
  readonly version: 1 | 2
  /** Hex. */
  readonly ownerHash160: string
  /** Hex. For version 2, the issuer's public key; for version 1, the hash of the collection's name or id. */
  readonly issuer: string
  /** Whether the owner can send the Sigil without the issuer. */
  readonly transferable: boolean
  readonly metadata: SigilMetadata
}

/**
 * The fields that the Sigil's maker wrote; empty when they cannot be read. Accents and emojis in them come out garbled.
 */
export type SigilMetadata = Readonly<Record<string, unknown>>

const V1 = /^a914([0-9a-f]{40})8876a914([0-9a-f]{40})88ac6a/i
const V2 = /^76a914([0-9a-f]{40})88527c21([0-9a-f]{66})52ae6a/i

const latin1 = new TextDecoder('latin1')

function readMetadata(script: string, at: number): SigilMetadata | null {
  const bytes = fromHex(script.slice(at))
  const push = itemAt(bytes, 0)
  if (!push || push.op > OP.PUSHDATA4) return null
  const text = latin1.decode(bytes.subarray(push.at, push.at + push.len))
  const json = parseJson(text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1))
  return typeof json === 'object' && json !== null ? { ...json } : {}
}

/** Reads the Sigil in an output's script; null if it holds none. */
export function parseSigilScript(scriptHex: string): SigilScript | null {
  const v1 = V1.exec(scriptHex)
  const [head = '', first = '', second = ''] = v1 ?? V2.exec(scriptHex) ?? []
  const metadata = head && scriptHex.length % 2 === 0 ? readMetadata(scriptHex, head.length) : null
  if (!metadata) return null
  const [owner, issuer] = v1 ? [second, first] : [first, second]
  return {
    version: v1 ? 1 : 2,
    ownerHash160: owner.toLowerCase(),
    issuer: issuer.toLowerCase(),
    transferable: v1 !== null,
    metadata,
  }
}
