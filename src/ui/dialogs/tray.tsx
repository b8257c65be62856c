import type { ReactNode } from 'react'
import styles from './ask.module.css'
import dialog from './dialog.module.css'
import { Modal } from './modal.tsx'

interface TrayProps {
  /** The id of what names it. */
  labelledBy: string
  busy?: boolean
  onClose: () => void
  children: ReactNode
}

/** One thing, or one question, that rises over what it came from. */
export const Tray = ({ labelledBy, busy = false, onClose, children }: TrayProps) => (
  <Modal labelledBy={labelledBy} busy={busy} onClose={onClose} className={dialog.below ?? ''}>
    <div className={`${dialog.frame} ${styles.ask}`}>{children}</div>
  </Modal>
)
