import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import styles from './parts.module.css'

interface FormEndProps {
  busy: boolean
  onCancel: () => void
  /** The form's id, if the buttons are outside the form. */
  form?: string
  /** Whether the form is complete. */
  ready: boolean
  children: ReactNode
}

/** The last row of a form: cancel, or go on. */
export const FormEnd = ({ busy, onCancel, form, ready, children }: FormEndProps) => (
  <div className={styles.end}>
    <Button disabled={busy} onClick={onCancel}>
      Cancel
    </Button>
    <Button type="submit" form={form} kind="main" disabled={!ready} busy={busy}>
      {children}
    </Button>
  </div>
)
