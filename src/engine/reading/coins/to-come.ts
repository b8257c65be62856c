// Balances are told before the coins are listed: what of them is surely new money may be shown at once.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { sumByAddress } from '../../views/balances.ts'

/** Money that an address is about to show. */
export interface ToCome {
  toCome: number
  /** What lies there once it came. */
  reported: number
}

/**
 * Tells what comes to an address beyond the coins held now. Money in doubt waits for the list of coins: a balance that is too
 * small for a second troubles nobody, one that is too large does.
 */
export function comingBeyond(wallet: MasterWallet, coins: readonly Coin[]): (row: BalanceRow) => ToCome | null {
  const held = sumByAddress(coins)
  const inBlocks = sumByAddress(coins.filter((coin) => !coin.unconfirmed))
  return ({ address, balance, sharesLocks }) => {
    // The balance counts what lies under locks shared with others.
    if (sharesLocks || wallet.held.has(address)) return null
    const { confirmed = 0, unconfirmed = 0 } = balance ?? {}
    const heldHere = held.get(address) ?? 0
    // Confirmed and unconfirmed are two questions: a coin that a block takes between them is in both answers.
    const maybeTwice = Math.max(0, Math.min(unconfirmed, confirmed - (inBlocks.get(address) ?? 0)))
    // The explorer may not know yet what the wallet has spent.
    const toCome = confirmed + unconfirmed - maybeTwice - wallet.spentAtLately(address) - heldHere
    return toCome > 0 ? { toCome, reported: heldHere + toCome } : null
  }
}
