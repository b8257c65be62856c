// Finishes orders that were interrupted because the app was closed or a service did not answer. The seller may still
// need the shipping address, or the escrow a signature.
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
  // What fails now is tried again later, and reported under "My orders".
  const tryIt = () => void finish().catch(() => {})
  tryIt()
  // Every identity has its own orders, so try again after a switch.
  const stops = [every(AGAIN_MS, tryIt), onSignerChange(tryIt)]
  return () => {
    for (const stop of stops) stop()
  }
}
