// Balances arrive before the coins are listed. The part that is certainly new money can be shown right away.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { sumByAddress } from '../../views/balances.ts'

/** New money at an address whose coins are not read yet. */
export interface ToCome {
  toCome: number
  /** What the address holds once the money has come. */
  reported: number
}

/**
 * Returns a function that tells how much new money an address reports, beyond the coins that are listed now. Doubtful
 * money is left out: a balance that is too low for a moment does no harm, but one that is too high does.
 */
export function comingBeyond(wallet: MasterWallet, coins: readonly Coin[]): (row: BalanceRow) => ToCome | null {
  const held = sumByAddress(coins)
  const inBlocks = sumByAddress(coins.filter((coin) => !coin.unconfirmed))
  return ({ address, balance, sharesLocks }) => {
    // This balance includes money under locks shared with others, so it doesn't tell how much is new.
    if (sharesLocks || wallet.held.has(address)) return null
    const { confirmed = 0, unconfirmed = 0 } = balance ?? {}
    const heldHere = held.get(address) ?? 0
    // The confirmed and the unconfirmed balance come from two requests. A coin that gets into a block in between may be
    // in both answers.
    const maybeTwice = Math.max(0, Math.min(unconfirmed, confirmed - (inBlocks.get(address) ?? 0)))
    // The explorer may not know yet what the wallet has spent.
    const toCome = confirmed + unconfirmed - maybeTwice - wallet.spentAtLately(address) - heldHere
    return toCome > 0 ? { toCome, reported: heldHere + toCome } : null
  }
}
