import type { ReactNode } from 'react'
import { Modal } from '#ui/dialogs/modal.tsx'
import styles from './large-dialog.module.css'

interface LargeDialogProps {
  /** The id of the dialog's heading. */
  readonly labelledBy: string
  readonly onClose: () => void
  readonly className?: string
  readonly children: ReactNode
}

/** A large dialog. On a phone, it takes up almost the whole screen. */
export const LargeDialog = ({ labelledBy, onClose, className = '', children }: LargeDialogProps) => (
  <Modal labelledBy={labelledBy} busy={false} onClose={onClose} className={styles.dialog ?? ''}>
    <div className={`${styles.frame} ${className}`}>{children}</div>
  </Modal>
)
