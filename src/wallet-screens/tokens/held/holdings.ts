// Finds the tokens that the user can send, sell or list. The reader may know of tokens that the wallet has not read
// yet.
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { TokenHolding } from '#common/types/wallet.ts'

/**
 * Returns the wallet's tokens without MNEE. Adds tokens that only the reader has seen at the active identity's address.
 */
export function usableHoldings(
  tokens: readonly TokenHolding[],
  active: Identity | undefined,
  rows: readonly HeldToken[],
): TokenHolding[] {
  const own = tokens.filter(({ id }) => id !== MNEE_TOKEN_ID)
  if (!active) return own
  const { sourceId, identityAddress: address } = active
  const beyond = rows.flatMap(({ id, protocol, sym, dec, by }): TokenHolding[] => {
    const there = by?.find(({ addr }) => addr === address)
    if (protocol !== 'bsv-21' || id === MNEE_TOKEN_ID || !there) return []
    const known = own.reduce((sum, holding) => (holding.id === id ? sum + BigInt(holding.amount) : sum), 0n)
    const amount = BigInt(there.confirmed) - known
    if (amount < 1n) return []
    return [{ id, protocol: 'bsv-21', symbol: sym, amount: String(amount), decimals: dec, sourceId, address }]
  })
  return [...own, ...beyond]
}
