// Looks for money more often than usual while somebody holds out their code.
import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { readWaitingPayments } from '#ui/coins/waiting-payments.ts'

export interface Arrival {
  satoshis: number
  /** An identity key, which may tell who the sender is. */
  sender?: string
  /** What to call the sender if nobody knows them: their paymail. */
  name?: string
}

const LOOK_EVERY_MS = 10_000

/** What the address holds, in satoshis; null when the chain did not say. */
async function heldAt(address: string): Promise<number | null> {
  const { chainConfirmed, chainUnconfirmed } = await window.quenrix.wallet.explainAddress(address)
  return chainConfirmed === null ? null : chainConfirmed + (chainUnconfirmed ?? 0)
}

/**
 * Looks for payments to the address, to the user's paymails and by name. Payments by name wait in a list of their own,
 * and are not reported here.
 */
export function useArrivals(address: string | undefined, onArrival: (arrival: Arrival) => void): void {
  const arrived = useEffectEvent(onArrival)
  useEffect(() => {
    if (!address) return
    let watching = true
    let held: number | null = null
    const lookAtAddress = async () => {
      const now = await heldAt(address)
      if (now === null || now === held) return
      // While a block takes a payment, the explorer may count it twice or not at all, so only a sum that stays the same counts.
      if (now !== (await heldAt(address)) || !watching) return
      if (held !== null && now > held) arrived({ satoshis: now - held })
      held = now
    }
    const lookAtPaymails = async () => {
      const { taken } = await window.quenrix.paymail.take(hosts.reader)
      for (const { satoshis, sender } of watching ? taken : []) arrived({ satoshis, ...(sender && { name: sender }) })
    }
    const look = () => {
      if (document.visibilityState === 'hidden') return
      // If one of these fails, the next look tries it again.
      for (const ask of [lookAtAddress, lookAtPaymails, readWaitingPayments]) void ask().catch(() => {})
    }
    void lookAtAddress().catch(() => {})
    const stop = every(LOOK_EVERY_MS, look)
    return () => {
      watching = false
      stop()
    }
  }, [address])
}
