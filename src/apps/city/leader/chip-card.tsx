import type { ReactNode } from 'react'
import styles from './chip-card.module.css'
import { useCloseOutside } from './use-close-outside.ts'

export interface ChipCardPlace {
  /** Where it begins on a wide screen, in pixels. */
  left?: number
  onClose: () => void
}

interface ChipCardProps extends ChipCardPlace {
  /** That of the chip, too: `data-card`. */
  id: string
  label: string
  children: ReactNode
}

/** What a press on a chip of the top bar tells more of. */
export function ChipCard({ id, label, left, onClose, children }: ChipCardProps) {
  useCloseOutside(`[data-card="${id}"]`, onClose)
  return (
    <section
      role="dialog"
      aria-label={label}
      className={styles.card}
      data-card={id}
      data-wide={left !== undefined}
      style={{ left }}
    >
      {children}
    </section>
  )
}
