import { announce } from '#common/events.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { session, stillOpen } from './session.ts'

/** Sends the wallet's new state to every screen; does nothing while the wallet is locked. */
export function announceChanged(): void {
  if (session.engine) announce('quenrix:wallet-changed', session.engine.state())
}

/**
 * Returns a function that announces changes, but only while this wallet is open. For work that may go on after a lock.
 */
export const changesOf = (engine: MasterWallet) => (): void => {
  if (stillOpen(engine)) announceChanged()
}
