// What the token tools may use: the wallet's own list, and what only the reader's index has seen so far.
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { TokenHolding } from '#common/types/wallet.ts'

/** The wallet's tokens without MNEE, and what the index knows beyond them at the address of the active identity. */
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
