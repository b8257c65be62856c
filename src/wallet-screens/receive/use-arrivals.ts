// Looks for new money every ten seconds while the user shows their address.
import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { readWaitingPayments } from '#ui/coins/waiting-payments.ts'

export interface Arrival {
  satoshis: number
  /** The sender's identity key, if it is known. */
  sender?: string
  /** The sender's paymail, for senders without a known identity. */
  name?: string
}

const LOOK_EVERY_MS = 10_000

/** The balance of an address in satoshis; null if the chain did not answer. */
async function heldAt(address: string): Promise<number | null> {
  const { chainConfirmed, chainUnconfirmed } = await window.quenrix.wallet.explainAddress(address)
  return chainConfirmed === null ? null : chainConfirmed + (chainUnconfirmed ?? 0)
}

/** Whether the satoshis that came to this address are just the change of one of the user's own payments. */
async function isOwnChange(address: string, satoshis: number): Promise<boolean> {
  const { utxos } = await window.quenrix.wallet.state()
  return utxos.some((coin) => coin.pendingChange && coin.address === address && coin.satoshis === satoshis)
}

/**
 * Looks for payments to the address and to the user's paymails, and calls `onArrival` when money has arrived. Also
 * refreshes the list of payments that the user has to accept.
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
      // Only believe a new balance if a second request confirms it. While a block is being added, the explorer may
      // count a payment twice, or not at all.
      if (now !== (await heldAt(address))) return
      const more = now - (held ?? now)
      const isNews = more > 0 && !(await isOwnChange(address, more))
      if (!watching || now === held) return
      held = now
      if (isNews) arrived({ satoshis: more })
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
