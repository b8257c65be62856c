// What an output carries besides money, read from its script alone. Outputs never change, so each is read once.
import { readEnvelope, readMapSet } from '#chain/scripts/inscriptions/read.ts'
import { ordLockCancelHash, ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { pushData, pushText, scriptPushes } from '#chain/scripts/walk.ts'
import { parseSigilScript, type SigilScript } from '#chain/sigils/script.ts'
import { type ParsedToken, parseBsv21 } from '#chain/tokens/read-token.ts'
import { fromUtf8, toHex } from '#common/bytes.ts'
import { parseJson } from '#common/json.ts'
import { addressOfHash } from '../../ledger/address.ts'
import { payeesOf } from '../../ledger/payees.ts'
import type { Output } from '../../ledger/records.ts'

export interface Carried {
  /** The address that can move it. */
  owner: string | null
  insc: { file: { type: string; size: number }; json?: unknown } | null
  map: Readonly<Record<string, unknown>> | null
  token: ParsedToken | null
  sigil: SigilScript | null
  /** Satoshis asked for it. */
  price: number | null
  /** Whether it is under the newer of the two sale locks. */
  isV2: boolean
}

const PLAIN_SIZE = 25
const JSON_MAX = 20_000
const SIGIL_STARTS: readonly number[] = [OP.HASH160, OP.DUP]

const read = new WeakMap<Output, Carried>()

/** The label `subTypeData`, about the kind of piece, is JSON itself. */
const readLabels = (labels: Record<string, string> | null) => {
  const sub = parseJson(labels?.subTypeData ?? '')
  return labels && sub ? { ...labels, subTypeData: sub } : labels
}

function ownerOf(script: Uint8Array, cancelHash: string | null): string | null {
  const hash = cancelHash ?? payeesOf(script)[0]?.hash
  return hash ? addressOfHash(hash, 'main') : null
}

function carriedBy({ tx, vout, satoshis, script }: Output): Carried {
  if (script.length === PLAIN_SIZE || satoshis === 0) {
    return { owner: ownerOf(script, null), insc: null, map: null, token: null, sigil: null, price: null, isV2: false }
  }
  // Turns into hex only what may be a Sigil: films of many megabytes come by here.
  const sigil = SIGIL_STARTS.includes(script[0] ?? 0) ? parseSigilScript(toHex(script)) : null
  const listing = decodeV2(script)
  const owner = ownerOf(script, listing?.sellerPkh ?? ordLockCancelHash(script))
  const price = listing?.price ?? ordLockPayout(script)?.satoshis ?? null
  const items = scriptPushes(script)
  // An inscription is bound to one satoshi.
  const envelope = satoshis === 1 ? readEnvelope(script, items) : null
  const isV2 = listing !== null
  if (!envelope) return { owner, insc: null, map: null, token: null, sigil, price, isV2 }
  const body = pushData(script, envelope.body ?? undefined) ?? new Uint8Array()
  const type = pushText(script, envelope.contentType ?? undefined) ?? ''
  const json = body.length <= JSON_MAX ? parseJson(fromUtf8(body)) : undefined
  return {
    owner,
    insc: { file: { type, size: body.length }, ...(typeof json === 'object' && json !== null && { json }) },
    map: readLabels(readMapSet(script, items, envelope.end)),
    token: parseBsv21(script, `${tx.txid}_${vout}`),
    sigil,
    price,
    isV2,
  }
}

export function carried(output: Output): Carried {
  const known = read.get(output) ?? carriedBy(output)
  read.set(output, known)
  return known
}
