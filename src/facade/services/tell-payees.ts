// Tells payees about their money, if they could not be reached when they were paid. Otherwise, they may never find it.
import { every, later } from '#common/clock.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

const AFTER_MS = 20_000
const AGAIN_MS = 600_000

/**
 * Runs `tellPayees` soon after the unlock, and then every ten minutes until the returned function is called. A mailbox
 * may not answer for hours.
 */
export function tellPayeesSoon(engine: MasterWallet): () => void {
  const tell = () => void tellPayees(engine).catch(() => {})
  const stops = [later(AFTER_MS, tell), every(AGAIN_MS, tell)]
  return () => {
    for (const stop of stops) stop()
  }
}

/**
 * Tells the payees of all the user's wallets, not only of the one in front. Payees who cannot be told are kept for the
 * next time.
 */
export async function tellPayees(engine: MasterWallet): Promise<void> {
  const { tellPayeesOf } = await import('./payment-clients.ts')
  const keys = engine.identities().map(({ sourceId }) => engine.material.get(sourceId)?.identity)
  await Promise.allSettled(keys.map((key) => key && tellPayeesOf(key)))
}
