// Adds tokens that the reader's index has left out or could not read. Their amounts are those that the wallet itself
// last counted.
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { WalletState } from '#common/types/wallet.ts'

interface Counted {
  tokens: readonly HeldToken[]
  /** Addresses that the index did not answer for. */
  failed: readonly string[]
}

/**
 * Returns the index's tokens, and adds what the wallet (`own`) last counted: tokens that the index lacks, and amounts
 * at addresses that the index did not answer for. MNEE is not added, because it is read in another way.
 */
export function withLastCounted(
  { tokens, failed }: Counted,
  own: Pick<WalletState, 'tokens' | 'tokensCounted'>,
): HeldToken[] {
  const rows = new Map(tokens.map((row) => [row.id, row]))
  const isListed = new Set(rows.keys())
  for (const { id, protocol, symbol, decimals, amount, address } of own.tokens) {
    const from = own.tokensCounted?.[address]
    if (protocol !== 'bsv-21' || id === MNEE_TOKEN_ID || from === undefined) continue
    if (isListed.has(id) && !failed.includes(address)) continue
    const known = rows.get(id) ?? { id, protocol, sym: symbol, dec: decimals, confirmed: '0', pending: '0', by: [] }
    rows.set(id, {
      ...known,
      confirmed: String(BigInt(known.confirmed) + BigInt(amount)),
      by: [...(known.by ?? []), { addr: address, confirmed: amount }],
      // The index's value was for another amount.
      valueSats: null,
      from: Math.min(known.from ?? from, from),
    })
  }
  return [...rows.values()]
}
