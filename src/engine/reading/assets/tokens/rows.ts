// Combines an address's asset list and the indexer's count into how much of each token the address holds.
import type { TokenHolding } from '#common/types/wallet.ts'

interface TokenSources {
  /** The rows that the wallet shows. */
  shown: readonly TokenHolding[]
  /** The rows of the asset list; null if it was not read. */
  listed: readonly TokenHolding[] | null
  /** The rows of the count; null if it gave no answer, undefined if it was not asked for. */
  counted: readonly TokenHolding[] | null | undefined
  /** Whether some payments by this wallet are in no count yet. Screens apply these payments to the rows. */
  moving: boolean
}

export function tokenRows({ shown, listed, counted, moving }: TokenSources): readonly TokenHolding[] {
  // The count covers BSV-21 tokens only.
  if (counted) return larger(listed ?? shown.filter(({ protocol }) => protocol === 'bsv-20'), counted)
  // The asset list may already include the wallet's latest payments, and adding them again would count them twice.
  if (!listed || (counted === null && moving)) return shown
  if (counted === undefined) return listed
  const isListed = new Set(listed.map(({ id }) => id))
  return [...listed, ...shown.filter(({ id }) => !isListed.has(id))]
}

/** Either list may lag behind, so the larger amount of each token counts. */
function larger(listed: readonly TokenHolding[], counted: readonly TokenHolding[]): TokenHolding[] {
  const rows = new Map(listed.map((row) => [row.id, row]))
  for (const row of counted) {
    const known = rows.get(row.id)
    if (!known) rows.set(row.id, row)
    else if (BigInt(row.amount) > BigInt(known.amount)) rows.set(row.id, { ...known, amount: row.amount })
  }
  return [...rows.values()]
}
