import { useEffect, useEffectEvent } from 'react'
import type { At } from '#common/open-app.ts'

/** Calls `go` with the place that the app was opened at, and again each time it is opened at one: `useAt(at, (txid) => show(txid))`. */
export function useAt(at: At | null | undefined, go: (place: string) => void): void {
  const onAt = useEffectEvent(go)
  useEffect(() => {
    if (at) onAt(at.place)
  }, [at])
}
