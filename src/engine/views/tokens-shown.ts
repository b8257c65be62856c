// Token balances with the wallet's own latest payments applied, until the indexer has counted them.
import type { TokenHolding } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { TokenMove, TokenName } from '../records.ts'

/** A token's symbol and decimals, if the wallet knows them. */
export function tokenNameOf({ tokens, tokenMeta }: MasterWallet, id: string): TokenName | undefined {
  const held = tokens.find((row) => row.id === id)
  return held ? { sym: held.symbol, dec: held.decimals } : tokenMeta.get(id)
}

/**
 * Returns the tokens to show. If the indexer has counted all payments of this wallet, returns `wallet.tokens` itself.
 */
export function tokensShown(wallet: MasterWallet): TokenHolding[] {
  const fresh = [...wallet.tokenMoves.values()].filter(
    ({ invalid, seen, owner }) => !invalid && !(seen && (wallet.countAskedAt.get(owner) ?? 0) > seen),
  )
  if (fresh.length === 0) return wallet.tokens

  const rows = new Map(wallet.tokens.map((row) => [placeOf(row.id, row.address), { ...row }]))
  for (const move of fresh) {
    const place = placeOf(move.id, move.owner)
    const row = rows.get(place) ?? newRow(wallet, move)
    const amount = row && moved(row.amount, move)
    if (row && amount !== null) rows.set(place, { ...row, amount })
  }
  return [...rows.values()].filter(({ amount }) => !/^-?0*$/.test(amount))
}

const placeOf = (tokenId: string, address: string): string => `${tokenId} ${address}`

/**
 * A new row for an address that has none for this token yet. Returns null if tokens went out, or if the wallet does not
 * know the token or the address.
 */
function newRow(wallet: MasterWallet, { id, owner, dir }: TokenMove): TokenHolding | null {
  const key = wallet.lookupKey(owner)
  const name = tokenNameOf(wallet, id)
  if (dir === 'out' || !key || !name) return null
  return {
    id,
    protocol: 'bsv-21',
    symbol: name.sym,
    decimals: name.dec,
    amount: '0',
    sourceId: key.sourceId,
    address: owner,
  }
}

/** The amount after the move, never below 0; null when one of the numbers cannot be read. */
function moved(amount: string, { dir, amt }: TokenMove): string | null {
  if (!/^\d+$/.test(amount) || !/^\d+$/.test(amt)) return null
  const sum = dir === 'in' ? BigInt(amount) + BigInt(amt) : BigInt(amount) - BigInt(amt)
  return sum > 0n ? sum.toString() : '0'
}

/** The addresses that can spend this token. Leaves out wallets kept apart: they never pay together with others. */
export function tokenAddresses(wallet: MasterWallet, tokenId: string): string[] {
  const apart = wallet.apartSourceIds()
  const isOpen = (sourceId: string) => wallet.material.has(sourceId) && !apart.has(sourceId)
  const rows = wallet.tokens.filter(({ id, sourceId }) => id === tokenId && isOpen(sourceId))
  return [...new Set(rows.map(({ address }) => address))]
}
