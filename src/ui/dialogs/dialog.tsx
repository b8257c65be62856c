import { type ReactNode, useId } from 'react'
import { IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import { OnItsWay } from '../money/on-its-way.tsx'
import { ProgressBar } from '../spinner.tsx'
import styles from './dialog.module.css'
import { Modal } from './modal.tsx'

interface DialogProps {
  title: string
  /** Before the title. */
  icon?: ReactNode
  /**
   * Called by Escape, the backdrop, the phone's back gesture and the cross. Without this, only buttons in `children`
   * and `actions` can close the dialog.
   */
  onClose?: () => void
  /** While true, nothing closes the dialog. */
  busy?: boolean
  children: ReactNode
  /** The row of buttons that stays in sight below the content. */
  actions?: ReactNode
  /** Twice as wide, for tables and pictures. */
  wide?: boolean
}

/** A window in the middle of the screen. Render it to open it, remove it to close it: the focus goes back by itself. */
export function Dialog(props: DialogProps) {
  return <Titled {...props} place="middle" />
}

/** Like `Dialog`, but on a phone it rises from the lower edge, where the thumb is. */
export function Sheet(props: DialogProps) {
  return <Titled {...props} place="below" />
}

function Titled({
  title,
  icon,
  onClose,
  busy = false,
  children,
  actions,
  wide,
  place,
}: DialogProps & { place: Place }) {
  const titleId = useId()
  const look = [styles[place], wide && styles.wide].filter(Boolean).join(' ')
  return (
    <Modal labelledBy={titleId} busy={busy} onClose={onClose} className={look}>
      <div className={styles.frame}>
        <header className={styles.head}>
          {icon}
          <h2 id={titleId}>{title}</h2>
          {onClose && (
            <IconButton label="Close" disabled={busy} onClick={onClose}>
              <Icon name="close" size={20} />
            </IconButton>
          )}
        </header>
        {busy && (
          <div className={styles.progress}>
            <ProgressBar label={`${title}: working`} />
          </div>
        )}
        <div className={styles.body}>{children}</div>
        <OnItsWay className={styles.way} />
        {actions && <footer className={styles.actions}>{actions}</footer>}
      </div>
    </Modal>
  )
}

type Place = 'middle' | 'below'
