import { useEffect, useState } from 'react'
import type { TorState } from '#common/types/facade-services.ts'

/** The phone's Tor switch as it stands; null where there is none, and until it is known. */
export function useTor(): [TorState | null, (state: TorState) => void] {
  const [tor, setTor] = useState<TorState | null>(null)
  useEffect(() => {
    const { update } = window.quenrix
    if (!hasTor()) return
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
