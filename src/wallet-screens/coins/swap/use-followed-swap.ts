import { useEffect, useEffectEvent, useState } from 'react'
import { changeZortaSwap, type KeptZortaSwap, openZortaSwapFor } from '#chains/swap/kept-swaps.ts'
import { askAboutSwap, isFinal, keepHeard } from '#chains/swap/look.ts'
import { every } from '#common/clock.ts'

const LOOK_MS = 5_000

/** The swap under way at an address, kept up to date until it ends; `onEnd` is then called once. */
export function useFollowedSwap(address: string, onEnd: () => void) {
  const [swap, setSwap] = useState<KeptZortaSwap | null>(() => {
    const open = openZortaSwapFor(address)
    // The home may have heard that the swap went well, and leaves it to this dialog to say so.
    return open && { ...open, done: open.done || open.status === 'completed' }
  })
  const { id = null, status = null } = swap?.done === false ? swap : {}

  const take = useEffectEvent((followed: string, heard: NonNullable<Awaited<ReturnType<typeof askAboutSwap>>>) => {
    const done = isFinal(heard)
    if (heard.status === swap?.status && heard.payoutTxid === swap.payoutTxid && !done) return
    setSwap(keepHeard(followed, heard))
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
 * Reads the wallet again to find the BSV that was bought or sent back, and names the address where it came in: if the
 * wallet was locked in the meantime, it no longer expects money there.
 */
export function receive({ to, toAddress, fromAddress }: KeptZortaSwap): void {
  const delivered = to === 'BSV' ? toAddress : fromAddress
  window.quenrix.wallet.refresh(undefined, { coins: 'moved', ...(delivered && { delivered }) }).catch(() => {})
}
