import type { ReactNode } from 'react'
import { Button } from '../controls/button.tsx'
import { Dialog } from './dialog.tsx'

interface ConfirmDialogProps {
  /** The question. */
  title: string
  /** What a yes does. */
  yes: string
  danger?: boolean
  busy?: boolean
  onYes: () => void
  onClose: () => void
  children?: ReactNode
}

/** Asks before something is done that costs money or cannot be undone. */
export function ConfirmDialog({ title, yes, danger, busy = false, onYes, onClose, children }: ConfirmDialogProps) {
  return (
    <Dialog
      title={title}
      busy={busy}
      onClose={onClose}
      actions={
        <>
          <Button disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button kind={danger ? 'danger' : 'main'} busy={busy} onClick={onYes}>
            {yes}
          </Button>
        </>
      }
    >
      {children}
    </Dialog>
  )
}
