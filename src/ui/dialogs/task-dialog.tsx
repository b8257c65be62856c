import { type ReactNode, useId } from 'react'
import { IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import { OnItsWay } from '../money/on-its-way.tsx'
import { Modal } from './modal.tsx'
import styles from './task-dialog.module.css'

interface TaskDialogProps {
  title: string
  /** The word on the button that leads back: "Cancel", "Close". Without it, the button shows a cross. */
  back?: string
  /** Without this, only buttons in `children` and `foot` can close the dialog. */
  onClose?: () => void
  /** While true, nothing closes the dialog. */
  busy?: boolean
  /** The buttons for the next step. They stay in sight, close to the thumb, however long the page is. */
  foot?: ReactNode
  children: ReactNode
}

/** A task with a page of its own, over everything. On a phone, it takes up nearly the whole screen. */
export function TaskDialog({ title, back, onClose, busy = false, foot, children }: TaskDialogProps) {
  const id = useId()
  return (
    <Modal labelledBy={id} busy={busy} onClose={onClose} className={styles.dialog ?? ''}>
      <div className={styles.frame}>
        <div className={styles.head}>
          <h2 id={id}>{title}</h2>
          {onClose && (
            <span>
              {back ? (
                <button type="button" disabled={busy} className={styles.back} onClick={onClose}>
                  {back}
                </button>
              ) : (
                <IconButton label="Close" disabled={busy} onClick={onClose}>
                  <Icon name="close" size={20} />
                </IconButton>
              )}
            </span>
          )}
        </div>
        <div className={styles.body}>{children}</div>
        <OnItsWay className={styles.way} />
        {foot && <footer className={styles.foot}>{foot}</footer>}
      </div>
    </Modal>
  )
}
