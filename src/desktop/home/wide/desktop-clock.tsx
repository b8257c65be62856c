import { useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'
import type { LookSettings } from '#common/types/look.ts'
import { clockCycle } from '../clock-cycle.ts'

const READ_EVERY_MS = 10_000

/** The time, and the date as its tip. */
export function DesktopClock({ clock }: { clock: LookSettings['clock'] }) {
  const [at, setAt] = useState(now)
  useEffect(() => every(READ_EVERY_MS, () => setAt(now())), [])
  const time = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit', ...clockCycle(clock) })
  return <time title={new Intl.DateTimeFormat([], { dateStyle: 'full' }).format(at)}>{time.format(at)}</time>
}
