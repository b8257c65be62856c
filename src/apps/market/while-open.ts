// Finishes what the app's end had left open: a seller who was not told where to ship, an escrow that was not signed.
import { isSomethingOpen } from '#people/market/kept.ts'

async function finishOrders(): Promise<void> {
  const { readOwnOrders } = await import('#people/market/orders.ts')
  const { address } = await window.quenrix.wallet.identityAddress()
  await readOwnOrders(address)
}

export default function startWork(): () => void {
  // What fails now is tried again, and told, under "My orders".
  if (isSomethingOpen()) void finishOrders().catch(() => {})
  return () => {}
}
