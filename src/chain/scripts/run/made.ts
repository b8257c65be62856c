// Finds out which action of a RUN transaction made which of its outputs, and which jigs (tokens and other objects) an
// action refers to.
import { pick } from '#common/json.ts'
import type { RunAction, RunTx } from './read-tx.ts'

/**
 * Where the jig in an output comes from: an input that held it before, or the action that made it. `nth` counts the
 * jigs that this action made, from 0.
 */
export type JigSource =
  | { readonly tx: RunTx; readonly input: number }
  | { readonly tx: RunTx; readonly input: null; readonly action: RunAction; readonly nth: number }

const LOCATION = /^([0-9a-f]{64})_o(\d+)$/i

export function readLocation(location: string): { txid: string; vout: number } | null {
  const [, txid, vout] = LOCATION.exec(location) ?? []
  return txid && vout ? { txid, vout: Number(vout) } : null
}

/** The number in a reference to a jig, or null for any other value. */
export function jigNumber(value: unknown): number | null {
  const n = pick(value, '$jig')
  return typeof n === 'number' && Number.isInteger(n) && n >= 0 ? n : null
}

export const isCall = ({ op, data }: RunAction, method: string): boolean => op === 'CALL' && data[1] === method

/** Whether the transaction merges tokens. Then an output may hold the amounts of several inputs. */
export const combines = (tx: RunTx): boolean => tx.exec.some((action) => isCall(action, 'combine'))

/** How many jigs of the inputs still exist after the transaction. Their outputs come before those of new jigs. */
const continuedOf = (tx: RunTx): number => Math.max(0, tx.in - tx.del)

const countMade = (action: RunAction): number => {
  if (action.op === 'DEPLOY') return Math.floor(action.data.length / 2)
  return action.op === 'NEW' || (action.op === 'CALL' && action.data[1] !== 'combine') ? 1 : 0
}

/** The jigs that the actions made, in the order of their outputs. */
function madeBy(tx: RunTx): { action: RunAction; nth: number }[] {
  const makers = tx.exec.filter((action) => countMade(action) > 0)
  const only = makers.length === 1 && makers[0]?.op !== 'DEPLOY'
  return makers.flatMap((action) =>
    Array.from({ length: only ? Math.max(1, tx.cre) : countMade(action) }, (_, nth) => ({ action, nth })),
  )
}

/** Where the jig in an output comes from; null if the transaction does not tell. */
export function sourceOf(tx: RunTx, vout: number): JigSource | null {
  const index = vout - (tx.marker + 1)
  if (index < 0 || index >= tx.out) return null
  const continued = continuedOf(tx)
  if (index >= continued) {
    const made = madeBy(tx)[index - continued]
    return made ? { tx, input: null, ...made } : null
  }
  if (tx.del === 0) return { tx, input: index }
  if (continued !== 1) return null
  const inputs = tx.exec.map(({ data }) => jigNumber(data[0])).filter((n) => n !== null && n < tx.in)
  const [input] = inputs
  return typeof input === 'number' ? { tx, input } : null
}

/** The location of an input's jig before this transaction. */
export function locationBefore(tx: RunTx, input: number): string | null {
  const spent = tx.ins[input]
  return spent ? `${spent.txid}_o${spent.vout}` : null
}

/**
 * The location of the jig that a number in the transaction refers to. The numbers count the jigs of the inputs first,
 * then those only referred to, and then those made here.
 */
export function named(tx: RunTx, n: number): string | null {
  if (n < tx.in) return locationBefore(tx, n)
  if (n < tx.in + tx.ref.length) return tx.ref[n - tx.in] ?? null
  return `${tx.txid}_o${tx.marker + 1 + continuedOf(tx) + n - tx.in - tx.ref.length}`
}
