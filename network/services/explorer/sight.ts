// What the explorer's lists show. They may lag: a transaction taken after `until` is not in them yet.
import { lockOfHash, scriptHashOf } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Output, Tx } from '../../ledger/records.ts'

export interface Sight {
  ledger: Ledger
  until: number
}

/** The hash of the script that an address stands for. */
export const mainScript = (addressHash: string): string => scriptHashOf(lockOfHash(addressHash))

/** The scripts that the explorer lists under an address, with their types. */
export const scriptsOf = (ledger: Ledger, addressHash: string) =>
  [...ledger.index.scriptsOf(addressHash)].flatMap(([script, type]) => (type === 'wrapped' ? [] : [{ script, type }]))

const spenderOf = (output: Output, { until }: Sight): Tx | null =>
  output.spentBy && output.spentBy.tx.takenAt <= until ? output.spentBy.tx : null

const listed = (scriptHash: string, { ledger, until }: Sight): Output[] =>
  [...(ledger.index.withScript(scriptHash) ?? [])].filter((output) => output.tx.takenAt <= until)

/** The outputs with this script that no block has spent, in the order in which they came. */
export const unspent = (scriptHash: string, sight: Sight): Output[] =>
  listed(scriptHash, sight).filter((output) => !spenderOf(output, sight)?.block)

export const isSpentByWaiting = (output: Output, sight: Sight): boolean => spenderOf(output, sight) !== null

/** What the blocks hold for an address, and what waiting transactions will add to it or take from it. */
export function balanceOf(addressHash: string, sight: Sight): { confirmed: number; unconfirmed: number } {
  let confirmed = 0
  let unconfirmed = 0
  for (const { script } of scriptsOf(sight.ledger, addressHash))
    for (const output of unspent(script, sight)) {
      if (output.tx.block) confirmed += output.satoshis
      else unconfirmed += output.satoshis
      if (isSpentByWaiting(output, sight)) unconfirmed -= output.satoshis
    }
  return { confirmed, unconfirmed }
}

/** Every transaction that pays an address or spends from it, newest first. */
export function historyOf(addressHash: string, sight: Sight): Tx[] {
  const txs = new Set<Tx>()
  for (const { script } of scriptsOf(sight.ledger, addressHash))
    for (const output of listed(script, sight)) {
      txs.add(output.tx)
      const spender = spenderOf(output, sight)
      if (spender) txs.add(spender)
    }
  return [...txs].sort((a, b) => newestFirst(a) - newestFirst(b))
}

/** A number that grows from the newest transaction to the oldest. */
export const newestFirst = (tx: Tx): number => -((tx.block?.height ?? 2 ** 20) * 2 ** 32 + tx.serial)

/** A number that grows from the oldest output to the newest. */
export const oldestFirst = (output: Output): number => output.tx.serial * 2 ** 20 + output.vout

interface Page<Row> {
  page: Row[]
  nextPageToken: string | undefined
}

/** The rows from the place that the token names, and the token of the next page when there is one. */
export function pageOf<Row>(
  rows: readonly Row[],
  placeOf: (row: Row) => number,
  token: string | null,
  size = 1000,
): Page<Row> {
  const left = token === null ? rows : rows.filter((row) => placeOf(row) >= Number(token))
  const next = left[size]
  return { page: left.slice(0, size), nextPageToken: next && String(placeOf(next)) }
}

/**
 * Returns a function that gives the first page of each list, with `room` rows for all lists together. Pages after a
 * long one may be empty, with a token to go on.
 */
export function pagesTogether<Row>(placeOf: (row: Row) => number, room: number): (rows: readonly Row[]) => Page<Row> {
  let left = room
  return (rows) => {
    const told = pageOf(rows, placeOf, null, left)
    left -= told.page.length
    return told
  }
}
