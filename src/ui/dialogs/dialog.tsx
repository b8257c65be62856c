import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useId, useLayoutEffect, useRef } from 'react'
import { IconButton } from '../controls/button.tsx'
import { Icon } from '../icon.tsx'
import { ProgressBar } from '../spinner.tsx'
import styles from './dialog.module.css'

interface DialogProps {
  title: string
  /** Called by Escape, the backdrop, the phone's back gesture and the cross. Without it only the content's own buttons close. */
  onClose?: (() => void) | undefined
  /** While true nothing closes the dialog. */
  busy?: boolean
  children: ReactNode
  /** The row of buttons that stays in sight below the content. */
  actions?: ReactNode
  /** Twice as wide, for tables and pictures. */
  wide?: boolean
}

/** A window in the middle of the screen. Render it to open it, remove it to close it: the focus goes back by itself. */
export function Dialog(props: DialogProps) {
  return <Modal {...props} place="middle" />
}

/** As Dialog, but rises from the lower edge, where the thumb is. */
export function Sheet(props: DialogProps) {
  return <Modal {...props} place="below" />
}

function Modal({ title, onClose, busy = false, children, actions, wide, place }: DialogProps & { place: Place }) {
  const element = useRef<HTMLDialogElement>(null)
  const pressBeganOutside = useRef(false)
  const titleId = useId()
  const closable = onClose !== undefined && !busy

  useLayoutEffect(() => {
    const dialog = element.current
    dialog?.showModal()
    // The title is read first, and no keyboard springs up; a focused Field takes the focus after this.
    dialog?.focus()
    // close() gives the focus back to where it was; removing the element would lose it.
    return () => dialog?.close()
  }, [])

  const ask = () => {
    if (closable) onClose()
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    // The browser lets a page refuse only the first of two Escapes, so it never gets to see one.
    event.preventDefault()
    event.stopPropagation()
    ask()
  }

  // The back gesture. A file picker that was cancelled sends the same event up from its field.
  const onCancel = (event: SyntheticEvent) => {
    if (event.target !== element.current) return
    event.preventDefault()
    ask()
  }

  // The browser closed it over our head.
  const onClosed = (event: SyntheticEvent) => {
    const dialog = element.current
    if (event.target !== dialog || !dialog?.isConnected || dialog.open) return
    if (closable) onClose()
    else dialog.showModal()
  }

  return (
    <dialog
      ref={element}
      tabIndex={-1}
      aria-labelledby={titleId}
      aria-busy={busy}
      className={[styles.dialog, styles[place], wide && styles.wide].filter(Boolean).join(' ')}
      onKeyDown={onKeyDown}
      onCancel={onCancel}
      onClose={onClosed}
      onPointerDown={(event) => {
        pressBeganOutside.current = event.target === element.current
      }}
      onClick={(event) => {
        if (event.target === element.current && pressBeganOutside.current) ask()
      }}
    >
      <div className={styles.frame}>
        <header className={styles.head}>
          <h2 id={titleId}>{title}</h2>
          {onClose && (
            <IconButton label="Close" disabled={busy} onClick={ask}>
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
        {actions && <footer className={styles.actions}>{actions}</footer>}
      </div>
    </dialog>
  )
}

type Place = 'middle' | 'below'
