import type { ReactNode } from 'react'
import { Icon } from '../icon.tsx'
import styles from './details.module.css'

interface DetailsProps {
  /** Always "Details" for help and small print; a row of a list has its own name. */
  name?: ReactNode
  /** What holds now, at the end of the line: "under 1 cent". */
  value?: ReactNode
  /** Stands in a list of such rows. */
  row?: boolean
  open?: boolean
  children: ReactNode
}

/** What is told only to who asks. */
export const Details = ({ name = 'Details', value, row, open, children }: DetailsProps) => (
  <details open={open} className={row ? `${styles.details} ${styles.row}` : styles.details}>
    <summary className={value || row ? styles.spread : undefined}>
      <span>{name}</span>
      {value && <span className={styles.value}>{value}</span>}
      <Icon name="open" size={16} />
    </summary>
    <div className={styles.body}>{children}</div>
  </details>
)
