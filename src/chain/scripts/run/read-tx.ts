// A RUN transaction: what it did to its jigs (tokens and other objects), and which outputs they went to.
import { listIn, parseJson, pick } from '#common/json.ts'
import { readTxHex } from '../../tx/read.ts'
import { FILE_PROTOCOL } from '../file.ts'
import { OP } from '../opcodes.ts'
import { pushText, scriptBytes, scriptPushes } from '../walk.ts'

export interface RunAction {
  readonly op: string
  readonly data: readonly unknown[]
}

export interface RunTx {
  readonly txid: string
  /** The index of the marker output; the jigs follow it. */
  readonly marker: number
  readonly app: string | null
  readonly ins: readonly { readonly txid: string; readonly vout: number }[]
  /** How many inputs hold jigs. They are the first ones. */
  readonly in: number
  /** Locations of jigs that the transaction only refers to. */
  readonly ref: readonly string[]
  /** How many jigs the transaction left in its outputs. */
  readonly out: number
  /** How many jigs the transaction destroyed. */
  readonly del: number
  /** How many jigs the transaction created. */
  readonly cre: number
  readonly exec: readonly RunAction[]
  /** Whether an output holds a file. */
  readonly b: boolean
}

/** The texts after OP_RETURN; null where no text was pushed. Empty if the output carries no data. */
function dataOf(lock: string): (string | null)[] {
  const script = scriptBytes(lock)
  const returnAt = script[0] === OP.FALSE ? 1 : 0
  if (script[returnAt] !== OP.RETURN) return []
  return scriptPushes(script, returnAt + 1).map((item) => pushText(script, item, Number.POSITIVE_INFINITY))
}

function actionsOf(exec: unknown): RunAction[] {
  return listIn(exec).flatMap((action) => {
    const op = pick(action, 'op')
    return typeof op === 'string' ? { op, data: listIn(pick(action, 'data')) } : []
  })
}

/** Reads a raw transaction; null if it is not a RUN transaction, or cannot be read. */
export function readRunTx(txid: string, rawTxHex: string): RunTx | null {
  try {
    const { inputs, outputs } = readTxHex(rawTxHex)
    const data = outputs.map(({ script }) => dataOf(script))
    const marker = data.findIndex(([tag]) => tag === 'run')
    const [, , app = null, json] = data[marker] ?? []
    const payload = parseJson(json ?? '')
    if (typeof payload !== 'object' || payload === null) return null
    const jigsIn = pick(payload, 'in')
    return {
      txid,
      marker,
      app,
      ins: inputs.map((input) => ({ txid: input.txid, vout: input.vout })),
      in: typeof jigsIn === 'number' ? jigsIn : 0,
      ref: listIn(pick(payload, 'ref')).filter((location) => typeof location === 'string'),
      out: listIn(pick(payload, 'out')).length,
      del: listIn(pick(payload, 'del')).length,
      cre: listIn(pick(payload, 'cre')).length,
      exec: actionsOf(pick(payload, 'exec')),
      b: data.some(([tag]) => tag === FILE_PROTOCOL),
    }
  } catch {
    return null // The transaction is cut off, or not hex.
  }
}
