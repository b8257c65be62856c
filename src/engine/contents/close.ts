// The end of an open wallet.
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Call this when the wallet is locked. It stops timers and reads of the chain, and no new payment begins. A payment
 * that already has its coins is still completed.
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
 * After this call, this wallet object sends no more payments. Call it when the payments under way have had enough time
 * to finish: the user may open the wallet again and repeat one.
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
