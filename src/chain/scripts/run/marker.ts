// The output by which a RUN transaction says that its next outputs are tokens or other objects ("jigs").
import { listIn, parseJson, pick } from '#common/json.ts'
import { OP } from '../opcodes.ts'
import { isPush, itemAt, pushData, pushText, type Script, scriptBytes } from '../walk.ts'
import { clipTo } from './clip.ts'
import { bracedText, printable } from './printable.ts'

const SUMMARY_MAX = 120

export interface RunMarker {
  readonly markerVout: number
  readonly app: string | null
  readonly version: number | null
  readonly payload: unknown
  /** The outputs that hold the jigs. */
  readonly jigVouts: readonly number[]
  /** The names of the transaction's actions; "state update" if it has none. */
  readonly summary: string
}

/** Reads an output as a RUN marker; null if it is not one. */
function parseRunMarker(lock: Script, vout: number): RunMarker | null {
  const script = scriptBytes(lock)
  const returnAt = script[0] === OP.FALSE ? 1 : 0
  const tag = itemAt(script, returnAt + 1)
  if (script[returnAt] !== OP.RETURN || !tag || pushText(script, tag, 3) !== 'run') return null

  const first = itemAt(script, tag.at + tag.len)
  const version = first?.len === 1 ? first : null
  const name = version ? itemAt(script, version.at + version.len) : first
  const payload = parseJson(bracedText(printable(script)) ?? '')
  if (typeof payload !== 'object' || payload === null) return null
  const actions = listIn(pick(payload, 'exec')).map((action) => pick(action, 'op'))
  return {
    markerVout: vout,
    app: name && isPush(name) && name.op < OP.PUSHDATA1 ? pushText(script, name) : null,
    version: (version && pushData(script, version)?.[0]) ?? null,
    payload,
    jigVouts: listIn(pick(payload, 'out')).map((_, i) => vout + 1 + i),
    summary: clipTo(SUMMARY_MAX, actions.filter((op) => typeof op === 'string').join(', ')) ?? 'state update',
  }
}

/** The first marker among a transaction's output scripts, or null. */
export function findRunMarker(scripts: readonly Script[]): RunMarker | null {
  for (const [vout, script] of scripts.entries()) {
    const marker = parseRunMarker(script, vout)
    if (marker) return marker
  }
  return null
}
