// How long the wallet follows its own payments. Even if a miner took one, it may never reach a block, and blocks can be
// undone. So an hour after the payment was first seen in a block, the chain is asked once more.
import { now } from '#common/clock.ts'
import { OUR_PAYS_MAX, OUR_PAYS_MS, OUR_PAYS_OPEN_MS, PAY_CHECK_AFTER_MS, PAY_SURE_AFTER_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { FollowedPayment } from '../../records.ts'
import { dropOldest } from './drop-oldest.ts'

type Times = Pick<FollowedPayment, 'at' | 'taken' | 'mined'>

/** Whether the payment was seen in a block, and was still there an hour later. */
export const isSettled = ({ taken, mined }: Times): boolean => mined > 0 && taken - mined >= PAY_SURE_AFTER_MS

export const isCheckDue = (payment: Times): boolean =>
  !isSettled(payment) &&
  now() - (payment.mined || payment.at) >= (payment.taken > 0 ? PAY_SURE_AFTER_MS : PAY_CHECK_AFTER_MS)

/**
 * Whether the wallet still has to remember the payment. One that is not settled is kept for weeks, because the app may
 * have been closed for a long time.
 */
export const isFollowed = (payment: Times): boolean =>
  now() - payment.at < (isSettled(payment) ? OUR_PAYS_MS : OUR_PAYS_OPEN_MS)

export function dropUnfollowed({ ourPays }: MasterWallet): void {
  for (const [txid, payment] of ourPays) if (!isFollowed(payment)) ourPays.delete(txid)
  dropOldest(ourPays, OUR_PAYS_MAX, 0)
}
