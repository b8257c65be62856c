// Finishes what the app's end or a silent service had left open: a seller who was not told where to ship, an escrow that was
// not signed.
import { every } from '#common/clock.ts'
import { isSomethingOpen } from '#people/market/kept.ts'
import { onSignerChange } from '#people/signer.ts'

const AGAIN_MS = 600_000

async function finish(): Promise<void> {
  if (!isSomethingOpen()) return
  const { finishOrders } = await import('#people/market/orders.ts')
  const { address } = await window.quenrix.wallet.identityAddress()
  await finishOrders(address)
}

export default function startWork(): () => void {
  // What fails now is tried again, and told under "My orders".
  const tryIt = () => void finish().catch(() => {})
  tryIt()
  // Each identity signs and writes for itself.
  const stops = [every(AGAIN_MS, tryIt), onSignerChange(tryIt)]
  return () => {
    for (const stop of stops) stop()
  }
}
