import { useEffect, useReducer } from 'react'
import { every, now } from '#common/clock.ts'
import styles from './on-its-way.module.css'
import { usePayingSince } from './use-paying-since.ts'

/** How long to wait before showing anything: most payments are done by then. */
const SHOWN_AFTER_MS = 2_000

/**
 * Says for how long a payment has been under way, once it takes longer than usual. Any screen may have started the
 * payment.
 */
export function OnItsWay({ className = '' }: { className?: string | undefined }) {
  const since = usePayingSince()
  const [, tick] = useReducer((ticks: number) => ticks + 1, 0)
  useEffect(() => (since === null ? undefined : every(1_000, tick)), [since])
  const passed = since === null ? 0 : now() - since
  if (passed < SHOWN_AFTER_MS) return null
  return (
    <div role="status" className={`${styles.way} ${className}`}>
      On its way to the network… <span aria-hidden="true">{Math.floor(passed / 1_000)} s</span>
    </div>
  )
}
