import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { useBackKey } from '../page/use-back-key.ts'
import styles from './dialog.module.css'

interface ModalProps {
  /** The id of the element that names the dialog. */
  labelledBy: string
  onClose: (() => void) | undefined
  /** While true, nothing closes the dialog. */
  busy: boolean
  className: string
  children: ReactNode
}

/**
 * A window over the page. Until it is closed, nothing behind it can be used. `Dialog`, `Sheet`, `Tray` and `TaskDialog`
 * are made of it.
 */
export function Modal({ labelledBy, onClose, busy, className, children }: ModalProps) {
  const element = useRef<HTMLDialogElement>(null)
  const pressBeganOutside = useRef(false)
  const closable = onClose !== undefined && !busy

  useLayoutEffect(() => {
    const dialog = element.current
    dialog?.showModal()
    // Gives the focus to the dialog itself: screen readers start with its title, and no keyboard springs up. A `Field`
    // with `focused` takes the focus after this.
    dialog?.focus()
    // close() gives the focus back to where it was; removing the element would lose it.
    return () => dialog?.close()
  }, [])

  const ask = () => {
    if (closable) onClose()
  }
  useBackKey(true, ask)

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    // Keeps Escape from the browser. A page can refuse the first Escape, but a second one would close the dialog all
    // the same.
    event.preventDefault()
    event.stopPropagation()
    ask()
  }

  // Called by the phone's back gesture. A cancelled file picker in the dialog sends the same event, which must not
  // close the dialog.
  const onCancel = (event: SyntheticEvent) => {
    if (event.target !== element.current) return
    event.preventDefault()
    ask()
  }

  // Called when the browser closed the dialog without asking. If the dialog must stay open, opens it again.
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
      aria-labelledby={labelledBy}
      aria-busy={busy}
      className={`${styles.dialog} ${className}`}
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
      {children}
    </dialog>
  )
}
