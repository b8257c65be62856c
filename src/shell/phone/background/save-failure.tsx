import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { type AppEvents, listen } from '#common/events.ts'
import { Notice } from '#ui/notice.tsx'

const SHOWN_MS = 120_000

/**
 * Tells the user that the wallet could not be saved in the background. `hidden` is set while another error is shown.
 */
export function SaveFailure({ hidden }: { hidden: boolean }) {
  const [failure, setFailure] = useState<AppEvents['quenrix:save-failed'] | null>(null)
  useEffect(() => listen('quenrix:save-failed', setFailure), [])
  useEffect(() => (failure ? later(SHOWN_MS, () => setFailure(null)) : undefined), [failure])
  if (!failure || hidden) return null
  return (
    <Notice tone="warn" title="Something failed in the background">
      ({failure.where}): {failure.message}
    </Notice>
  )
}
