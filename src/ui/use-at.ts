import { useEffect, useEffectEvent } from 'react'
import type { At } from '#common/open-app.ts'

/** Calls `go` with a place inside the app, each time the app is opened at one: `useAt(at, (txid) => show(txid))`. */
export function useAt(at: At | null | undefined, go: (place: string) => void): void {
  const onAt = useEffectEvent(go)
  useEffect(() => {
    if (at) onAt(at.place)
  }, [at])
}
