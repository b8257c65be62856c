import type { ReactNode } from 'react'
import styles from './chip-card.module.css'
import { useCloseOutside } from './use-close-outside.ts'

export interface ChipCardPlace {
  /** The left edge of the card on a wide screen, in pixels; undefined on a phone. */
  left?: number
  onClose: () => void
}

interface ChipCardProps extends ChipCardPlace {
  /** The `data-card` of this card, and of the chip that opens it. */
  id: string
  label: string
  children: ReactNode
}

/** The card that opens when the player presses a chip, a small button in the top bar. */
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
