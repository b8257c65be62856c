/*
 * Subscribes to changes of the Tor state before reading it once, so that no change between the two
 * is missed.
 */
import { useEffect, useState } from 'react'
import type { TorState } from '#common/types/facade-services.ts'

/** Whether the phone uses Tor; null if it can't, and while that is unknown. */
export function useTor(): [TorState | null, (state: TorState) => void] {
  const [tor, setTor] = useState<TorState | null>(null)
  useEffect(() => {
    const { update } = window.quenrix
    if (!hasTor()) return
    // True once a change was told or the component has gone. A read that ends later is then
    // dropped.
    let heard = false
    const hear = (told: TorState) => {
      heard = true
      setTor(told)
    }
    const stop = update.onTor(hear)
    update.torState().then(
      (read) => {
        if (!heard) hear(read)
      },
      () => {},
    )
    return () => {
      heard = true
      stop()
    }
  }, [])
  return [tor, setTor]
}

export const hasTor = (): boolean => 'torState' in window.quenrix.update && 'torSet' in window.quenrix.update
