import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import { useBackKey } from '../page/use-back-key.ts'
import styles from './dialog.module.css'

interface ModalProps {
  /** The id of the element that names it. */
  labelledBy: string
  onClose: (() => void) | undefined
  /** While true nothing closes it. */
  busy: boolean
  className: string
  children: ReactNode
}

/** A window over the page that takes all keys until it is closed. Dialog, Sheet and Ask are made of it. */
export function Modal({ labelledBy, onClose, busy, className, children }: ModalProps) {
  const element = useRef<HTMLDialogElement>(null)
  const pressBeganOutside = useRef(false)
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
  useBackKey(true, ask)

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    // A browser lets a page refuse only the first of two Escapes, so the browser never gets to see any.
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

  // The browser closed the dialog without asking.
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
