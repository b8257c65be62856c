import type { ReactNode } from 'react'
import styles from './lines.module.css'

interface LinesProps {
  label: string
  /** Shown above the first line. */
  before?: ReactNode
  children: ReactNode
}

/** The messages of a room, the newest at the end. The end stays in sight unless the user has scrolled back. */
export const Lines = ({ label, before, children }: LinesProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by the keyboard, too.
  <div role="log" aria-label={label} tabIndex={0} className={styles.scroller}>
    <div className={styles.lines}>
      {before}
      {children}
    </div>
  </div>
)
