// Reads BSV-21 token outputs: an inscription that names the token and an amount, in front of the lock of its owner.
import { parseJson, pick, printed } from '#common/json.ts'
import { ordLockCancelHash } from '../scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '../scripts/listings/ordlock-v2.ts'
import { OP } from '../scripts/opcodes.ts'
import { addressOfP2pkh } from '../scripts/p2pkh.ts'
import { pushText, type Script, type ScriptItem, scriptBytes, scriptPushes } from '../scripts/walk.ts'

export const BSV20_TYPE = 'application/bsv-20'
/** The largest token amount. */
export const MAX_SUPPLY = 2n ** 64n - 1n

const TOKEN_ID = /^[0-9a-f]{64}_\d+$/

/** Whether a text has the form of a token's id, which is the outpoint that made the token. */
export const isTokenId = (text: unknown): text is string => typeof text === 'string' && TOKEN_ID.test(text)

export interface ParsedToken {
  op: 'deploy+mint' | 'transfer' | 'burn'
  /** null for a new token if the caller did not say the output's outpoint. */
  id: string | null
  /** In the smallest unit, without leading zeros. */
  amt: string
  /** The address that owns the tokens; null unless they are under a plain lock. */
  owner: string | null
  /** The tokens are for sale. */
  listed?: true
  // The next three are only set for a new token.
  sym?: string
  dec?: number
  icon?: string
}

/** "007" → "7"; null unless the value is a whole number from 1 to `MAX_SUPPLY`. */
export function amountOf(value: unknown): string | null {
  const text = printed(value).trim()
  const amount = /^\d+$/.test(text) ? BigInt(text) : 0n
  return amount >= 1n && amount <= MAX_SUPPLY ? String(amount) : null
}

/** The text of the first inscription, and where the lock after it begins; null if that inscription is not a token's. */
function tokenText(script: Uint8Array, items: readonly ScriptItem[]): { text: string; lockAt: number } | null {
  const start = items.findIndex(
    ({ op }, i) => op === OP.FALSE && items[i + 1]?.op === OP.IF && pushText(script, items[i + 2], 3) === 'ord',
  )
  if (start < 0) return null
  let type: string | null = null
  let text: string | null = null
  for (let i = start + 3; ; i += 2) {
    const tag = items[i]
    const value = items[i + 1]
    if (tag?.op === OP.ENDIF) return type === BSV20_TYPE && text !== null ? { text, lockAt: tag.at } : null
    if (!tag || !value) return null
    if (tag.op === OP.FALSE) text = pushText(script, value) ?? ''
    if (tag.op === OP.ONE) type = pushText(script, value)
  }
}

/**
 * Whether an output holds tokens, including kinds that `parseBsv21` can't read. They would be lost if the output were
 * sent as a piece.
 */
export function holdsTokens(lock: Script): boolean {
  const script = scriptBytes(lock)
  return tokenText(script, scriptPushes(script)) !== null
}

/**
 * The token in an output, or null. `id` is the output's own outpoint, if the caller knows it: a new token gets it as
 * its id.
 */
export function parseBsv21(lock: Script, id: string | null = null): ParsedToken | null {
  const script = scriptBytes(lock)
  const found = tokenText(script, scriptPushes(script))
  const json = found && parseJson(found.text)
  const amt = amountOf(pick(json, 'amt'))
  if (!found || !amt || pick(json, 'p') !== 'bsv-20' || pick(json, 'tick') !== undefined) return null

  const owner = addressOfP2pkh(script.subarray(found.lockAt))
  const op = pick(json, 'op')
  if (op === 'deploy+mint') {
    const dec = Number(pick(json, 'dec') ?? 0)
    const icon = pick(json, 'icon')
    return {
      op,
      id,
      amt,
      owner,
      sym: printed(pick(json, 'sym')),
      dec: Number.isInteger(dec) ? dec : 0,
      ...(icon ? { icon: String(icon) } : {}),
    }
  }
  const named = pick(json, 'id')
  if ((op !== 'transfer' && op !== 'burn') || !isTokenId(named)) return null
  const listed = owner === null && (ordLockCancelHash(script) !== null || decodeV2(script) !== null)
  return { op, id: named, amt, owner, ...(listed && { listed }) }
}
