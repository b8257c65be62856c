import { announce } from '#common/events.ts'
import { session } from './session.ts'

/** Sends the wallet's new state to every screen; nothing while locked. */
export function announceChanged(): void {
  if (session.engine) announce('quenrix:wallet-changed', session.engine.state())
}
