import { useEffect, useEffectEvent, useState } from 'react'
import { changeZortaSwap, type KeptZortaSwap, openZortaSwapFor } from '#chains/swap/kept-swaps.ts'
import { askAboutSwap, isFinal, keepHeard } from '#chains/swap/look.ts'
import { every } from '#common/clock.ts'

const LOOK_MS = 5_000

/**
 * Returns the address's newest swap that is under way, or whose end the user has not seen yet. Keeps it up to date, and
 * calls `onEnd` when it ends.
 */
export function useFollowedSwap(address: string, onEnd: () => void) {
  const [swap, setSwap] = useState<KeptZortaSwap | null>(() => {
    const open = openZortaSwapFor(address)
    // If a swap was completed while this dialog was closed, the dialog shows that now.
    return open && { ...open, done: open.done || open.status === 'completed' }
  })
  const { id = null, status = null } = swap?.done === false ? swap : {}

  const take = useEffectEvent((followed: string, heard: NonNullable<Awaited<ReturnType<typeof askAboutSwap>>>) => {
    const done = isFinal(heard)
    if (heard.status === swap?.status && heard.payoutTxid === swap.payoutTxid && !done) return
    setSwap(keepHeard(followed, heard) ?? (swap && { ...swap, ...heard, done }))
    if (!done) return
    onEnd()
    if (swap) receive(swap)
  })

  const told = swap?.done && swap.status === 'completed' ? swap.id : null
  useEffect(() => {
    if (told !== null) changeZortaSwap(told, { done: true })
  }, [told])

  const ask = useEffectEvent(async () => swap && askAboutSwap(swap))
  // biome-ignore lint/correctness/useExhaustiveDependencies: news often come in a row, so a new status is followed by a look at once.
  useEffect(() => {
    if (id === null) return
    let wanted = true
    const look = async () => {
      const heard = await ask()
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

/**
 * Reads the wallet again after a swap, to find the BSV that came in or was sent back. Names the address of that BSV,
 * since the wallet may have forgotten it during a lock.
 */
export function receive({ to, toAddress, fromAddress }: KeptZortaSwap): void {
  const delivered = to === 'BSV' ? toAddress : fromAddress
  window.quenrix.wallet.refresh(undefined, { coins: 'moved', ...(delivered && { delivered }) }).catch(() => {})
}
