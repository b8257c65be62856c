import type { ReactNode, Ref } from 'react'
import styles from './row.module.css'
import { startOf } from './start-of.ts'

interface RowsProps {
  label?: string
  /** Replaces the usual look of the list. */
  className?: string
  ref?: Ref<HTMLUListElement>
  children: ReactNode
}

/** A list as wide as the element around it, padding included. */
export const Rows = ({ label, className = styles.rows, ref, children }: RowsProps) => (
  <ul ref={ref} aria-label={label} className={className}>
    {children}
  </ul>
)

interface RowProps {
  /** Usually 48 pixels high and wide, such as a face. */
  picture?: ReactNode
  title: ReactNode
  line?: ReactNode
  /** At the end of the row: an amount, a time, a small chart. */
  side?: ReactNode
  unread?: boolean
  /** Whether this row is the one that is open beside the list. */
  current?: boolean
  /** Says what a press does, for a row whose words don't say it. */
  tip?: string
  /** For a row that unfolds: whether it is unfolded now. */
  open?: boolean
  onPress?: () => void
}

/** One thing in a list. Long names wrap, and only endless ones are cut off. */
export function Row({ picture, title, line, side, unread, current, tip, open, onPress }: RowProps) {
  const content = (
    <>
      {picture}
      <span className={styles.words}>
        <b>{typeof title === 'string' ? startOf(title) : title}</b>
        {line && <small>{typeof line === 'string' ? startOf(line) : line}</small>}
      </span>
      {side && <span className={styles.side}>{side}</span>}
    </>
  )
  const look = [styles.row, unread && styles.unread].filter(Boolean).join(' ')
  return (
    <li>
      {onPress ? (
        <button
          type="button"
          title={tip}
          aria-current={current || undefined}
          aria-expanded={open}
          className={look}
          onClick={onPress}
        >
          {content}
        </button>
      ) : (
        <div className={look}>{content}</div>
      )}
    </li>
  )
}
