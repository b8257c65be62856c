import { type ReactNode, useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'
import { ProgressBar } from '#ui/spinner.tsx'
import styles from './reading.module.css'
import { percentOf, readingClock } from './reading-texts.ts'

/** Shows how far a reading is; without a total, only that it is under way. */
export const ReadingBar = ({ done, total }: { done: number; total: number }) => (
  <ProgressBar label="Reading" value={percentOf(done, total, 3)} />
)

interface ReadingPanelProps {
  title: string
  done: number
  total: number
  detail?: string
  hint?: string
}

/** Shows the progress of a reading that a screen runs itself. It looks like the reading banner. */
export function ReadingPanel({ title, done, total, detail, hint }: ReadingPanelProps) {
  const [began] = useState(now)
  const [time, setTime] = useState(began)
  useEffect(() => every(1000, () => setTime(now())), [])
  return (
    <ReadingFrame
      mark={<PulsingDot />}
      title={title}
      seconds={(time - began) / 1000}
      bar={<ReadingBar done={done} total={total} />}
      detail={detail || 'Starting'}
      hint={hint}
    />
  )
}

export const PulsingDot = () => <span className={styles.dot} aria-hidden="true" />

interface ReadingFrameProps {
  mark: ReactNode
  title: string
  /** How long the reading has taken so far; missing once it has ended. */
  seconds?: number
  /** Stands at the end of the first line. */
  button?: ReactNode
  bar?: ReactNode
  detail: string
  hint?: string
  className?: string
}

export function ReadingFrame({ mark, title, seconds, button, bar, detail, hint, className }: ReadingFrameProps) {
  return (
    <div role="status" className={[styles.banner, className].filter(Boolean).join(' ')}>
      <div className={styles.head}>
        {mark}
        <b className={styles.title}>{title}</b>
        {seconds !== undefined && <Clock seconds={seconds} />}
        {button}
      </div>
      {bar}
      {/* This text changes all the time. Screen readers read it out when the title changes, not at every step. */}
      <p aria-live="off" className={styles.detail}>
        {detail}
      </p>
      {hint && <p className={styles.detail}>{hint}</p>}
    </div>
  )
}

/** How long a reading has taken. Hidden from screen readers, which would read out the time every second. */
export const Clock = ({ seconds }: { seconds: number }) => (
  <span className={styles.clock} title="how long it has been reading" aria-hidden="true">
    {readingClock(seconds)}
  </span>
)
