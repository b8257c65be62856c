// What an address holds of each token, out of its asset list and the indexer's count.
import type { TokenHolding } from '#common/types/wallet.ts'

interface TokenSources {
  /** The rows that the wallet shows. */
  shown: readonly TokenHolding[]
  /** Those of the asset list; null when it was not read. */
  listed: readonly TokenHolding[] | null
  /** Those of the count; null when it did not answer, undefined when it was not asked. */
  counted: readonly TokenHolding[] | null | undefined
  /** Own payments that no count holds yet are added to the rows. */
  moving: boolean
}

export function tokenRows({ shown, listed, counted, moving }: TokenSources): readonly TokenHolding[] {
  // The count knows BSV-21 tokens alone.
  if (counted) return larger(listed ?? shown.filter(({ protocol }) => protocol === 'bsv-20'), counted)
  // The list may hold the moves already, so they would count twice.
  if (!listed || (counted === null && moving)) return shown
  if (counted === undefined) return listed
  const isListed = new Set(listed.map(({ id }) => id))
  return [...listed, ...shown.filter(({ id }) => !isListed.has(id))]
}

/** Both lists may lag behind: of each token the larger amount counts. */
function larger(listed: readonly TokenHolding[], counted: readonly TokenHolding[]): TokenHolding[] {
  const rows = new Map(listed.map((row) => [row.id, row]))
  for (const row of counted) {
    const known = rows.get(row.id)
    if (!known) rows.set(row.id, row)
    else if (BigInt(row.amount) > BigInt(known.amount)) rows.set(row.id, { ...known, amount: row.amount })
  }
  return [...rows.values()]
}
