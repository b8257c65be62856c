import { useEffect, useEffectEvent } from 'react'
import type { At } from '#common/open-app.ts'

/** Goes to the place that the app was opened at, and again whenever it is opened at one: `useAt(at, (txid) => show(txid))`. */
export function useAt(at: At | null | undefined, go: (place: string) => void): void {
  const onAt = useEffectEvent(go)
  useEffect(() => {
    if (at) onAt(at.place)
  }, [at])
}
