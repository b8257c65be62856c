import { useEffect, useEffectEvent } from 'react'
import type { At } from '#common/open-app.ts'

/**
 * Calls `go` when the app is opened at a place inside it, such as a certain post: `useAt(at, (txid) => show(txid))`.
 */
export function useAt(at: At | null | undefined, go: (place: string) => void): void {
  const onAt = useEffectEvent(go)
  useEffect(() => {
    if (at) onAt(at.place)
  }, [at])
}
