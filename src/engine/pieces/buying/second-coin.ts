// A piece is paid for with two coins: its contract lets the one that pays the seller pay no fee.
import { spendable } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { supposing } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { splitCoins } from '../../payments/many/split-coins.ts'
import { payingCoins } from '../../payments/with-coins.ts'

/** What the second coin pays the fee of: some hundred purchases. */
const KILOBYTES = 200

/**
 * After a refusal: makes the coins of the wallet two that fit, when they reach for both; gives the fee. Throws the refusal again when
 * that is not what was missing.
 */
export async function makeSecondCoin(
  wallet: MasterWallet,
  asked: Asked,
  price: number,
  refusal: unknown,
): Promise<number> {
  // Those of payments under way, too: their change is waited for.
  const coins = supposing(wallet, [], () => spendable(payingCoins(wallet, asked.payers), wallet.protectedSet))
  const held = coins.reduce((sum, { satoshis }) => sum + satoshis, 0)
  const second = KILOBYTES * wallet.feePerKb()
  const reaches = held >= price + second + wallet.feePerKb()
  if (codeOf(refusal) !== 'short-of-coins' || !reaches) throw refusal
  try {
    const { fee, release } = await splitCoins(wallet, { amounts: [second], asked, listCoins: true })
    for (const free of release) free()
    return fee
  } catch (cause) {
    if (isUnpaid(cause)) throw cause
    // Whether it went out or not, the money is the user's, and made again it is the same payment.
    throw new Failure('busy', 'The network did not answer, so nothing was bought and nobody was paid. Try again.', {
      cause,
    })
  }
}
