// Reads single parts of a transaction straight from its hex. This is fast, and the wallet reads hundreds of
// transactions for one page of its activity.
import { toHex } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import { hexToBytes, lowerHex, readTxid, readUintLE, readVarBytes, readVarInt } from './hex.ts'

export interface TxInput {
  readonly txid: string
  readonly vout: number
  /** The unlocking script, hex. */
  readonly unlock: string
}

export interface TxOutput {
  readonly sats: number
  /** The locking script, hex. */
  readonly script: string
}

const VERSION_END = 8

export const isTxid = (text: unknown): text is string => typeof text === 'string' && /^[0-9a-f]{64}$/i.test(text)

/** The id of a raw transaction. */
export const txidOf = (raw: string | Uint8Array): string =>
  toHex(hash256(typeof raw === 'string' ? hexToBytes(raw) : raw).reverse())

/** Where the outputs begin, and the txids of the outputs that the inputs spend, in input order. */
function readInputs(hex: string): { outputsAt: number; prev: string[] } {
  const [count, first] = readVarInt(hex, VERSION_END)
  const prev: string[] = []
  let at = first
  for (let i = 0; i < count; i++) {
    prev.push(readTxid(hex, at))
    const [size, script] = readVarInt(hex, at + 72)
    at = script + 2 * size + 8
  }
  return { outputsAt: at, prev }
}

/** The position at which the outputs begin, with their count. */
export const outputsStart = (hex: string): number => readInputs(hex).outputsAt

/** The txids that a transaction spends from. */
export const parentTxids = (hex: string): string[] => readInputs(hex).prev

/** One output; null if the transaction has no output with that index. */
export function outputAt(hex: string, index: number): TxOutput | null {
  const [count, first] = readVarInt(hex, readInputs(hex).outputsAt)
  if (!(index >= 0 && index < count)) return null
  let at = first
  for (let i = 0; i < index; i++) {
    const [size, script] = readVarInt(hex, at + 16)
    at = script + 2 * size
  }
  return { sats: readUintLE(hex, at, 8), script: lowerHex(readVarBytes(hex, at + 16)[0]) }
}

/** The locking script of one output, hex, or null. */
export const outputScriptAt = (hex: string, index: number): string | null => outputAt(hex, index)?.script ?? null

/** All inputs and outputs. */
export function readTxHex(raw: string): { inputs: TxInput[]; outputs: TxOutput[] } {
  const hex = lowerHex(raw)
  const inputs: TxInput[] = []
  const outputs: TxOutput[] = []
  let [left, at] = readVarInt(hex, VERSION_END)
  for (; left > 0; left--) {
    const [unlock, end] = readVarBytes(hex, at + 72)
    inputs.push({ txid: readTxid(hex, at), vout: readUintLE(hex, at + 64, 4), unlock })
    at = end + 8
  }
  ;[left, at] = readVarInt(hex, at)
  for (; left > 0; left--) {
    const [script, end] = readVarBytes(hex, at + 16)
    outputs.push({ sats: readUintLE(hex, at, 8), script })
    at = end
  }
  return { inputs, outputs }
}
