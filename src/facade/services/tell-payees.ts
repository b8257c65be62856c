import { later } from '#common/clock.ts'

const AFTER_MS = 20_000

/** Tells the payees whom an earlier run paid and could not reach; the returned function calls it off. */
export const tellPayeesSoon = (): (() => void) => later(AFTER_MS, () => void tellPayees())

async function tellPayees(): Promise<void> {
  try {
    const { paymailFor, peerPayFor } = await import('./payment-clients.ts')
    await Promise.all([peerPayFor().deliverKept(), paymailFor().tellKept()])
  } catch {
    // They stay kept, and every look at the waiting payments tries again.
  }
}
