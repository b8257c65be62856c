// Finds out whose key can open an output, or whose key has opened it, from the scripts alone.
import { type Bytes, toHex } from '#common/bytes.ts'
import { addressOf } from '../keys/address.ts'
import { OP } from '../scripts/opcodes.ts'
import { P2PKH_SIZE, p2pkhHash } from '../scripts/p2pkh.ts'
import { isPush, pushData, type Script, type ScriptItem, scriptBytes, scriptPushes } from '../scripts/walk.ts'

const ELSE = 0x67
/** OP_IF, OP_NOTIF, OP_VERIF and OP_VERNOTIF open a branch. */
const opensBranch = ({ op }: ScriptItem) => op >= OP.IF && op <= 0x66

const isKeySize = (size: number) => size === 33 || size === 65

/** The address that pays the holder of a public key. Written uncompressed, the same key has another address. */
export const addressOfKeyBytes = (publicKey: Uint8Array): string => addressOf(publicKey)

/**
 * Splits a script into the items that are run, and the data after its OP_RETURN, if it has one. An OP_RETURN inside a
 * branch does not count.
 */
function split(script: Uint8Array): { items: ScriptItem[]; data: Uint8Array | null } {
  const items = scriptPushes(script)
  let depth = 0
  for (const [i, item] of items.entries()) {
    if (item.op === OP.RETURN && depth === 0) return { items: items.slice(0, i), data: script.subarray(item.at) }
    if (opensBranch(item)) depth++
    else if (item.op === OP.ENDIF) depth--
  }
  return { items, data: null }
}

/**
 * The address whose key signed an input, read from its unlocking script. null if the last item of the script is not a
 * public key, or is the only item.
 */
export function signerAddressOf(unlock: Script): string | null {
  const bytes = scriptBytes(unlock)
  const { items, data } = split(bytes)
  const key = data ? null : pushData(bytes, items.at(-1))
  return items.length >= 2 && key && isKeySize(key.length) ? addressOf(key) : null
}

/**
 * The index after the OP_ENDIF that closes the branch opened at `from`. null if the branch stays open or has an
 * OP_ELSE, because what follows an OP_ELSE is run and could let somebody else in.
 */
function behindBranch(items: readonly ScriptItem[], from: number): number | null {
  let depth = 0
  for (const [i, item] of items.entries()) {
    if (i < from) continue
    if (opensBranch(item)) depth++
    else if (item.op === ELSE && depth === 1) return null
    else if (item.op === OP.ENDIF && --depth === 0) return i + 1
  }
  return null
}

const isEnvelope = (items: readonly ScriptItem[], i: number) => items[i]?.op === OP.FALSE && items[i + 1]?.op === OP.IF

/**
 * The hash (hex) of the public key that alone opens an output. The lock must be a plain one, but an inscription may
 * stand next to it, and data after it. Null for every other lock.
 */
export function plainKeyOwnerOf(script: Script): string | null {
  const bytes = scriptBytes(script)
  const items = scriptPushes(bytes)
  let owner: string | null = null
  for (let i = 0; i < items.length; ) {
    const item = items[i]
    if (!item || item.op === OP.RETURN) return owner
    if (isEnvelope(items, i)) {
      const next = behindBranch(items, i + 1)
      if (next === null) return null
      i = next
      continue
    }
    const start = item.at - 1
    const hash = item.op === OP.DUP ? p2pkhHash(bytes.subarray(start, start + P2PKH_SIZE)) : null
    if (!hash || owner) return null
    owner = toHex(hash)
    i += 5
  }
  const last = items.at(-1)
  // If the last push is cut off, nobody can open the output.
  return last && last.at + last.len === bytes.length ? owner : null
}

/** Reads a lock that any `m` of its `keys` open together; null for any other lock. */
export function multisigOf(script: Script): { m: number; keys: Bytes[] } | null {
  const bytes = scriptBytes(script)
  const items = scriptPushes(bytes)
  const small = (item: ScriptItem | undefined) =>
    item && item.op >= OP.ONE && item.op <= OP.SIXTEEN ? item.op - OP.ONE + 1 : 0
  const m = small(items[0])
  const n = small(items.at(-2))
  if (items.length < 4 || items.at(-1)?.op !== OP.CHECKMULTISIG || m < 1 || m > n) return null
  const keys = items.slice(1, -2).map((item) => pushData(bytes, item))
  const whole = keys.filter((key) => key !== null && isKeySize(key.length)) as Bytes[]
  return keys.length === n && whole.length === n ? { m, keys: whole } : null
}

/**
 * The script after leading inscriptions and dropped pushes. null if it starts with neither, if an inscription does not
 * end, or if nothing follows.
 */
export function scriptAfterPrefixes(script: Script): Uint8Array | null {
  const bytes = scriptBytes(script)
  const items = scriptPushes(bytes)
  let i = 0
  for (;;) {
    const item = items[i]
    if (isPush(item) && item.len > 0 && items[i + 1]?.op === OP.DROP) i += 2
    else if (isEnvelope(items, i)) {
      const end = items.findIndex(({ op }, at) => at > i && op === OP.ENDIF)
      if (end < 0) return null
      i = end + 1
    } else break
  }
  const before = items[i - 1]
  return before && i < items.length ? bytes.subarray(before.at + before.len) : null
}

const hexOf = (op: number) => op.toString(16).padStart(2, '0')

/** The outline of a script, for reports: opcodes as hex, and of data only its length: "76 a9 <20> 88 ac". */
export function scriptShape(script: Script, max = 14): string {
  const { items, data } = split(scriptBytes(script))
  const pieces = items.map((item) => {
    const { op, len } = item
    return isPush(item) ? `<${len}>` : hexOf(op)
  })
  if (data) pieces.push(data.length > 0 ? `${hexOf(OP.RETURN)} <${data.length}>` : hexOf(OP.RETURN))
  const left = pieces.length - max
  return pieces.slice(0, max).join(' ') + (left > 0 ? ` +${left}` : '')
}
