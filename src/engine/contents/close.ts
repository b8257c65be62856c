// The end of an open wallet.
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Ends what the wallet does by itself: its timers now, what it reads and pays at the next step. A payment that is being
 * sent goes on to its end. To be called when the wallet is locked.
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
 * To be called when its payments have had their time: the same wallet may be open anew by now, and its user pays again what they
 * heard nothing of.
 */
export function end(wallet: MasterWallet): void {
  wallet.close()
  wallet.ended = true
}

const locked = () => new Failure('locked', 'The wallet is locked.')

/** To be called before a signed payment leaves. */
export function ensureNotEnded({ ended }: MasterWallet): void {
  if (ended) throw locked()
}

/** To be called at every step of long work, and before each payment. */
export function ensureOpen({ closed }: MasterWallet): void {
  if (closed) throw locked()
}
