// The end of an open wallet.
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Call this when the wallet is locked. Timers stop at once, reads at their next step, and no new payment begins. A
 * payment that already has its coins goes on to its end.
 */
export function close(wallet: MasterWallet): void {
  wallet.closed = true
  wallet.setBookStore(null)
  wallet.changedSoon?.()
  wallet.payCheckOff?.()
  wallet.woc.close()
  wallet.testWoc?.close()
}

/**
 * Call this once the payments under way have had their time: after it, this wallet object sends nothing any more. The
 * same wallet may be open again by now, and its user may repeat a payment if they did not hear how it ended.
 */
export function end(wallet: MasterWallet): void {
  wallet.close()
  wallet.ended = true
}

const locked = () => new Failure('locked', 'The wallet is locked.')

/** Call this before a signed payment leaves. */
export function ensureNotEnded({ ended }: MasterWallet): void {
  if (ended) throw locked()
}

/** Call this at every step of long work, and before each payment. */
export function ensureOpen({ closed }: MasterWallet): void {
  if (closed) throw locked()
}
