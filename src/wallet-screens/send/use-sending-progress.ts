import { useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'
import type { SendingStatus } from '#common/events.ts'

/** How long the wallet has been working on a payment, and what it is doing now. null while `active` is false. */
export function useSendingProgress(active: boolean): Partial<SendingStatus> | null {
  const [told, setTold] = useState<SendingStatus | null>(null)
  const [seconds, setSeconds] = useState(0)

  useEffect(() => window.quenrix.onSending(setTold), [])
  useEffect(() => {
    if (!active) return
    const begun = now()
    const stop = every(1000, () => setSeconds(Math.round((now() - begun) / 1000)))
    return () => {
      stop()
      setTold(null)
      setSeconds(0)
    }
  }, [active])

  if (!active) return null
  return told ?? { seconds }
}
