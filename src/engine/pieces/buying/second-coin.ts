// Buying pieces under the newer lock takes two coins. If the coin that pays the sellers also paid the fee, a piece's
// own satoshi would end up in that fee.
import { satoshisIn, spendable } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { supposing } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { splitCoins } from '../../payments/many/split-coins.ts'
import { payingCoins } from '../../payments/with-coins.ts'

/** The second coin pays the fees for this many kilobytes of transactions: enough for a hundred purchases or more. */
const KILOBYTES_COVERED = 200

/**
 * After a refusal, splits a second coin off the wallet's money, and returns the fee of the split. Throws the refusal
 * again if a second coin was not what was missing, or if there is too little money for one.
 */
export async function makeSecondCoin(
  wallet: MasterWallet,
  asked: Asked,
  price: number,
  refusal: unknown,
): Promise<number> {
  // Count the coins of payments under way, too: the split waits for their change.
  const coins = supposing(wallet, [], () => spendable(payingCoins(wallet, asked.payers), wallet.protectedSet))
  const held = satoshisIn(coins)
  const second = KILOBYTES_COVERED * wallet.feePerKb()
  const reaches = held >= price + second + wallet.feePerKb()
  if (codeOf(refusal) !== 'short-of-coins' || !reaches) throw refusal
  try {
    const { fee, release } = await splitCoins(wallet, { amounts: [second], asked, listCoins: true })
    for (const free of release) free()
    return fee
  } catch (cause) {
    if (isUnpaid(cause)) throw cause
    // Whether the split went out or not, the money is still the user's, so they can safely try again.
    throw new Failure('busy', 'The network did not answer, so this purchase was not made. Try again.', { cause })
  }
}
