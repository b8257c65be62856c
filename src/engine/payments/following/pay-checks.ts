// Asks the chain what became of the wallet's payments.
import { isTxid } from '#chain/tx/read.ts'
import { later, now } from '#common/clock.ts'
import { NEVER_KEPT_AFTER_MS, PAY_CHECK_AFTER_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { FollowedPayment } from '../../records.ts'
import { askAfterAll, hasRecentUnsent, isRuledOut } from './after-all.ts'
import { dropUnfollowed, isCheckDue, isSettled } from './followed.ts'

const CHECK_LATER_MS = PAY_CHECK_AFTER_MS + 30_000
const CHECKS_MAX = 12

interface PayChecks {
  /** How many of the checked payments the chain has. */
  kept: number
  /**
   * How many of the checked payments were given up. Payments from their change are given up along with them, but not
   * counted.
   */
  forgotten: number
}

/** Plans a check, unless one is planned already or the wallet is closed. */
export function payCheckSoon(wallet: MasterWallet): void {
  if (wallet.closed || wallet.payCheckAt > now()) return
  wallet.payCheckAt = now() + CHECK_LATER_MS
  wallet.payCheckOff = later(CHECK_LATER_MS, () => {
    wallet.payCheckAt = 0
    wallet.checkOurPays().catch(() => {})
  })
}

/**
 * Asks what became of a few payments that are still open, starting with the one that has waited longest for a check.
 * While a check is running, further calls only wait for it.
 */
export async function checkOurPays(wallet: MasterWallet, limit = 4): Promise<PayChecks> {
  if (wallet.payChecking) {
    await wallet.payChecking.catch(() => {})
    return { kept: 0, forgotten: 0 }
  }
  const run = checkOldest(wallet, limit)
  wallet.payChecking = run
  try {
    const done = await run
    if (done.forgotten > 0) wallet.readAgain()
    return done
  } finally {
    wallet.payChecking = null
  }
}

async function checkOldest(wallet: MasterWallet, limit: number): Promise<PayChecks> {
  dropUnfollowed(wallet)
  if (await askAfterAll(wallet)) wallet.readAgain()
  const done: PayChecks = { kept: 0, forgotten: 0 }
  const due = [...wallet.ourPays]
    .filter(([, payment]) => isCheckDue(payment))
    // Let payments take turns. Otherwise, those that wait hours for their block, or new ones that keep coming, would
    // stop others from being checked.
    .sort(([, a], [, b]) => (a.checkedAt ?? a.at) - (b.checkedAt ?? b.at))
    .slice(0, limit)
  for (const [txid, payment] of due) {
    // This payment may have been forgotten together with an earlier one, whose change it spent.
    if (wallet.ourPays.get(txid) !== payment) continue
    payment.checks++
    payment.checkedAt = now()
    const fate = await fateOf(wallet, txid, payment)
    // The payment may have been sent again while the chain was being asked.
    if (wallet.ourPays.get(txid) !== payment) continue
    if (fate === 'mined' || fate === 'taken') {
      // Until the payment is in a block, `taken` is the time when it was sent.
      payment.taken = fate === 'mined' ? now() : payment.at
      payment.mined = fate === 'mined' ? payment.mined || now() : 0
      done.kept++
    } else if (fate === 'lost' || fate === 'never taken') {
      wallet.forgetPayment(txid, fate)
      done.forgotten++
    }
  }
  if (done.kept + done.forgotten > 0) wallet.snapshot()
  const isOpen = (payment: FollowedPayment) => !isSettled(payment) && payment.checks < CHECKS_MAX
  if (hasRecentUnsent(wallet) || [...wallet.ourPays.values()].some(isOpen)) wallet.payCheckSoon()
  return done
}

async function fateOf(
  wallet: MasterWallet,
  txid: string,
  { at, inputs }: FollowedPayment,
): Promise<'mined' | 'taken' | 'lost' | 'never taken' | 'open'> {
  const [parent, vout] = inputs[0]?.split('_') ?? []
  if (!isTxid(parent)) return 'open'
  const spend = await wallet.woc.spentBy(parent, Number(vout), 'later').catch(() => undefined)
  if (spend === undefined) return 'open'
  const isMined = spend?.status === 'confirmed'
  if (spend?.txid === txid) return isMined ? 'mined' : 'taken'
  if (spend && isMined) return 'lost'
  if (!spend && now() - at < NEVER_KEPT_AFTER_MS) return 'open'
  // As long as any service may still have this payment, it only counts as lost if a block holds another payment that
  // spends one of its coins.
  if ((await wallet.networkHas(txid, 'later')) !== false)
    return (await isRuledOut(wallet, txid, inputs, 'later')) ? 'lost' : 'open'
  return spend ? 'lost' : 'never taken'
}
