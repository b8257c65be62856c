// Follows the satoshi of an inscription back to the output that first held it. A transaction's past never changes, so
// what was found once stays true even when blocks are taken back.
import type { Output, Tx } from '../../ledger/records.ts'
import { carried } from './carried.ts'

const sources = new WeakMap<Tx, (Output | null)[]>()
const origins = new WeakMap<Output, Output | null>()

/**
 * For each output of one satoshi, the output of one satoshi that it came from; null for all others. Satoshis pass from
 * the inputs to the outputs in order.
 */
function sourcesOf(tx: Tx): (Output | null)[] {
  const known = sources.get(tx)
  if (known) return known
  const found: (Output | null)[] = []
  let at = 0
  let input = 0
  let inputEnd = tx.spends[0]?.satoshis ?? 0
  for (const { satoshis } of tx.outputs) {
    while (input < tx.spends.length && inputEnd <= at) inputEnd += tx.spends[++input]?.satoshis ?? 0
    const source = tx.spends[input]
    found.push(satoshis === 1 && source?.satoshis === 1 ? source : null)
    at += satoshis
  }
  sources.set(tx, found)
  return found
}

const isInscription = (output: Output): boolean => {
  const { insc, token } = carried(output)
  return insc !== null && token === null
}

/** The output in which this output's inscription was made; null if it holds none. */
export function originOf(output: Output): Output | null {
  const way: Output[] = []
  let at: Output | null = output.satoshis === 1 ? output : null
  while (at && !origins.has(at)) {
    way.push(at)
    at = sourcesOf(at.tx)[at.vout] ?? null
  }
  let origin = at && (origins.get(at) ?? null)
  for (const place of way.reverse()) {
    if (!origin && isInscription(place)) origin = place
    origins.set(place, origin)
  }
  return origin
}

/** Where the inscription that was made at `card` lies now. */
export function placeNow(card: Output): Output {
  let at = card
  while (at.spentBy) {
    const next = at.spentBy.tx.outputs.find((output) => originOf(output) === card)
    if (!next) break
    at = next
  }
  return at
}
