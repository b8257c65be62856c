import type { ReactNode, ToggleEvent } from 'react'
import { Icon } from '../icon.tsx'
import { bringIntoSight } from '../page/into-sight.ts'
import styles from './details.module.css'

interface DetailsProps {
  /**
   * The words that stand above the folded text. Leave this out for help and small print, which are called "Details".
   */
  name?: ReactNode
  /** The current value, at the end of the line: "under 1 cent". */
  value?: ReactNode
  /** Looks like a row of a list, for several of these below each other. */
  row?: boolean
  open?: boolean
  children: ReactNode
}

/** Scrolls the unfolded text into sight, because it may lie below the edge of a small screen. */
const showOpened = ({ currentTarget }: ToggleEvent<HTMLDetailsElement>) => {
  if (currentTarget.open) bringIntoSight(currentTarget)
}

/** Text or settings that stay folded until somebody wants them. */
export const Details = ({ name = 'Details', value, row, open, children }: DetailsProps) => (
  <details
    open={open}
    className={row ? `${styles.details} ${styles.row}` : styles.details}
    // Don't scroll to details that were open from the start.
    onToggle={open ? undefined : showOpened}
  >
    <summary className={value || row ? styles.spread : undefined}>
      <span>{name}</span>
      {value && <span className={styles.value}>{value}</span>}
      <Icon name="open" size={16} />
    </summary>
    <div className={styles.body}>{children}</div>
  </details>
)
