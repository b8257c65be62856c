import type { ReactNode } from 'react'
import styles from './lines.module.css'

interface LinesProps {
  label: string
  /** Above the first of them. */
  before?: ReactNode
  children: ReactNode
}

/** What was said, the newest at the end: that stays in sight, unless the reader has scrolled back. */
export const Lines = ({ label, before, children }: LinesProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by the keyboard, too.
  <div role="log" aria-label={label} tabIndex={0} className={styles.scroller}>
    <div className={styles.lines}>
      {before}
      {children}
    </div>
  </div>
)
