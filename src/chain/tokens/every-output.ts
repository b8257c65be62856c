import { pick } from '#common/json.ts'

/** Ends the reading if a service makes up new rows for ever. */
const ROWS_MAX = 100_000

/**
 * Reads a list of outputs to its end, in pages of `size` rows. Strangers can fill the first pages with tiny amounts, and
 * the owner's money is behind them.
 */
export async function everyOutput(
  size: number,
  readPage: (page: number) => Promise<readonly unknown[]>,
): Promise<unknown[]> {
  const rows = new Map<string, unknown>()
  for (let page = 0; rows.size < ROWS_MAX; page++) {
    const read = await readPage(page)
    const before = rows.size
    for (const row of read) rows.set(`${pick(row, 'txid')}_${pick(row, 'vout')}`, row)
    // A page that brings nothing new may be the same one again.
    if (read.length < size || rows.size === before) break
  }
  return [...rows.values()]
}
