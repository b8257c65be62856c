// Names outputs that the ordinals indexer does not explain.
import { fromHex, indexOfBytes } from '#common/bytes.ts'
import { parseJson, pick } from '#common/json.ts'
import { hasEnvelope } from '../inscriptions/read.ts'
import { findP2pkh, P2PKH_SIZE, p2pkhHash } from '../p2pkh.ts'
import { type Script, scriptBytes } from '../walk.ts'
import { clipTo } from './clip.ts'
import { bracedText, printable } from './printable.ts'

interface ScriptKind {
  readonly protocol: 'run' | 'stas' | 'p2pkh' | 'ordinal' | 'unknown'
  readonly label: string
  /** Whether the holder's key alone is usually enough to spend the output. */
  readonly selfSpendable: boolean
  readonly detail: string | null
}

/** The most characters of a detail. Strangers write these texts, and the wallet keeps them in its file. */
const DETAIL_MAX = 120

/** OP_RETURN "run". */
const RUN_MARK = fromHex('6a0372756e')

function runDetail(text: string): string | null {
  const json = bracedText(text)
  if (json === null) return null
  const app = pick(parseJson(json), 'app')
  return clipTo(DETAIL_MAX, typeof app === 'string' ? app : json)
}

/** What kind of output a script makes. */
export function identifyProtocol(lock: Script): ScriptKind {
  const script = scriptBytes(lock)
  const text = printable(script)
  if (indexOfBytes(script, RUN_MARK) >= 0) {
    const selfSpendable = findP2pkh(script.subarray(0, P2PKH_SIZE)) !== null
    return { protocol: 'run', label: 'RUN token', selfSpendable, detail: runDetail(text) }
  }
  if (/stas/i.test(text)) {
    const symbol = /"symbol"\s*:\s*"([^"]{1,24})"/.exec(text)?.[1] ?? null
    return { protocol: 'stas', label: 'STAS token', selfSpendable: false, detail: symbol }
  }
  if (p2pkhHash(script)) return { protocol: 'p2pkh', label: 'Plain output', selfSpendable: true, detail: null }
  if (hasEnvelope(script)) {
    const type = /(image|text|model|video|application)\/[a-z0-9.+-]+/i.exec(text)?.[0] ?? null
    return { protocol: 'ordinal', label: 'Inscription', selfSpendable: true, detail: clipTo(DETAIL_MAX, type) }
  }
  const runs =
    text
      .match(/[^\0]{4,}/g)
      ?.slice(0, 3)
      .join(' ') ?? null
  return { protocol: 'unknown', label: 'Unrecognized script', selfSpendable: false, detail: clipTo(DETAIL_MAX, runs) }
}
