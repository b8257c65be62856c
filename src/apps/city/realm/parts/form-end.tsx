import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import styles from './parts.module.css'

interface FormEndProps {
  busy: boolean
  onCancel: () => void
  /** The form's id, when this stands outside it. */
  form?: string
  /** Whether all is there that it needs. */
  ready: boolean
  children: ReactNode
}

/** The last row of a form: the way back, and the way on. */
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
