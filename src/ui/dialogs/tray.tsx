import type { ReactNode } from 'react'
import styles from './ask.module.css'
import dialog from './dialog.module.css'
import { Modal } from './modal.tsx'

interface TrayProps {
  /** The id of the element that names the dialog. */
  labelledBy: string
  busy?: boolean
  onClose: () => void
  children: ReactNode
}

/** Shows one thing, or asks one question, over the page. */
export const Tray = ({ labelledBy, busy = false, onClose, children }: TrayProps) => (
  <Modal labelledBy={labelledBy} busy={busy} onClose={onClose} className={dialog.below ?? ''}>
    <div className={`${dialog.frame} ${styles.ask}`}>{children}</div>
  </Modal>
)
