// Who pays when pieces move.
import { type CoinSelection, selectCoins } from '#chain/payments/select-coins.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { Failure } from '#common/errors.ts'
import { chooseForUser } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { payingCoins } from '../../payments/with-coins.ts'

/**
 * Returns the wallets that pay for moving pieces of the given wallets; an empty list stands for those that usually pay.
 * A wallet that is kept apart pays for its own pieces, and they never move together with others.
 */
export function payersFor(wallet: MasterWallet, sourceIds: Iterable<string>): string[] {
  const apart = wallet.apartSourceIds()
  const all = new Set(sourceIds)
  const [hidden] = [...all].filter((id) => apart.has(id))
  if (hidden === undefined) return []
  if (all.size > 1)
    throw new Failure('refused', 'What your posting pocket holds is never moved together with the rest.')
  return [hidden]
}

interface FeeOrder {
  /** Satoshis that the coins must bring. */
  target: number
  /** The outputs that are being moved, which cannot pay. */
  without: readonly string[]
  fromSourceIds: readonly string[]
  /** Who pays if `fromSourceIds` is empty. */
  asked: Asked
}

/** Coins that pay the fee of moving pieces. */
export function chooseFeeCoins(
  wallet: MasterWallet,
  { target, without, fromSourceIds, asked }: FeeOrder,
): CoinSelection {
  const payers = fromSourceIds.length > 0 ? fromSourceIds : asked.payers
  const left = new Set(without)
  const coins = payingCoins(wallet, payers).filter((coin) => !left.has(outpointOf(coin)))
  const choose = (taken: ReadonlySet<string>): CoinSelection => {
    const pool = coins.filter((coin) => !taken.has(outpointOf(coin)))
    if (pool.length === 0) throw new Failure('short-of-coins', 'No coin is available to pay the network fee.')
    return selectCoins(pool, { target, feePerKb: wallet.feePerKb(), protectedOutpoints: wallet.protectedSet })
  }
  try {
    return chooseForUser(wallet, choose)
  } catch (error) {
    throw wallet.othersCouldPay(error, fromSourceIds, payers)
  }
}
