// The outline of a transaction is all of it except the files that it carries. It still says who paid whom, and what
// for, and is small enough to keep.
import { Utils } from '@bsv/sdk'
import { fromHex, toHex } from '#common/bytes.ts'
import { readEnvelope } from '../scripts/inscriptions/read.ts'
import { OP } from '../scripts/opcodes.ts'
import { scriptPushes } from '../scripts/walk.ts'
import { readVarBytes, readVarInt } from './hex.ts'
import { outputsStart } from './read.ts'

/** Inscriptions with fewer bytes than this are left whole: they may be tokens. */
const FILE_FROM = 2_000
/** An inscribed file begins within this many bytes of its script. */
const HEAD = 600

/**
 * Returns the outline of a raw transaction (hex). Never hand it on, because it has another txid. The files are skipped
 * without being read, so this takes no time even if they have many megabytes.
 */
export function outlineOf(raw: string): string {
  let [left, at] = readVarInt(raw, outputsStart(raw))
  const parts = [raw.slice(0, at)]
  for (; left > 0; left--) {
    const [whole, end] = readVarBytes(raw, at + 16)
    const script = withoutFile(whole)
    const size = toHex(new Utils.Writer().writeVarIntNum(script.length / 2).toUint8Array())
    parts.push(raw.slice(at, at + 16), size, script)
    at = end
  }
  return [...parts, raw.slice(at)].join('')
}

/** Puts a single byte in the place of an inscribed file. */
function withoutFile(script: string): string {
  const head = fromHex(script.slice(0, 2 * HEAD))
  const isRecord = head[head[0] === OP.FALSE ? 1 : 0] === OP.RETURN
  const body = isRecord ? null : readEnvelope(head, scriptPushes(head))?.body
  if (!body || body.len < FILE_FROM) return script
  const pushAt = body.at - 1 - (1 << (body.op - OP.PUSHDATA1))
  return `${script.slice(0, 2 * pushAt)}0100${script.slice(2 * (body.at + body.len))}`
}
