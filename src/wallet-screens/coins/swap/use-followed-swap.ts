import { useEffect, useEffectEvent, useState } from 'react'
import { changeZortaSwap, type KeptZortaSwap, openZortaSwapFor } from '#chains/swap/kept-swaps.ts'
import { ZORTA_FINAL_STATUSES, zortaSwapStatus } from '#chains/swap/status.ts'
import { every } from '#common/clock.ts'

const LOOK_MS = 5_000

/** The swap under way at an address, kept up to date until it ends; `onEnd` is then called once. */
export function useFollowedSwap(address: string, onEnd: () => void) {
  const [swap, setSwap] = useState<KeptZortaSwap | null>(() => openZortaSwapFor(address))
  const { id = null, status = null } = swap?.done === false ? swap : {}

  const take = useEffectEvent((followed: string, heard: Awaited<ReturnType<typeof zortaSwapStatus>>) => {
    const done = ZORTA_FINAL_STATUSES.includes(heard.status)
    if (heard.status === swap?.status && heard.payoutTxid === swap.payoutTxid && !done) return
    setSwap(changeZortaSwap(followed, { status: heard.status, payoutTxid: heard.payoutTxid, done }))
    if (!done) return
    onEnd()
    // A wallet that was locked meanwhile has forgotten that it waits for money there: what was bought, or BSV that comes back.
    const delivered = swap?.to === 'BSV' ? swap.toAddress : swap?.fromAddress
    window.quenrix.wallet.refresh(undefined, { coins: 'moved', ...(delivered && { delivered }) }).catch(() => {})
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: news often come in a row, so a new status is followed by a look at once.
  useEffect(() => {
    if (id === null) return
    let wanted = true
    const look = async () => {
      const heard = await zortaSwapStatus(id).catch(() => null)
      if (wanted && heard) take(id, heard)
    }
    void look()
    const stop = every(LOOK_MS, look)
    return () => {
      wanted = false
      stop()
    }
  }, [id, status])

  return [swap, setSwap] as const
}
