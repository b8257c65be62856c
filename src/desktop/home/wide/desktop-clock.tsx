import { useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'

const READ_EVERY_MS = 10_000

/** The time, and the date as its tip. */
export function DesktopClock({ h24 }: { h24: boolean }) {
  const [at, setAt] = useState(now)
  useEffect(() => every(READ_EVERY_MS, () => setAt(now())), [])
  const time = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit', hour12: !h24 })
  return <time title={new Intl.DateTimeFormat([], { dateStyle: 'full' }).format(at)}>{time.format(at)}</time>
}
