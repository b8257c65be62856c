import { type ReactNode, useId } from 'react'
import styles from './settings.module.css'

interface BlockProps {
  title: string
  /** What it is about, above its controls. */
  hint?: ReactNode
  children?: ReactNode
}

/** One subject of the settings. */
export function Block({ title, hint, children }: BlockProps) {
  const id = useId()
  return (
    <section aria-labelledby={id} className={styles.block}>
      <h2 id={id}>{title}</h2>
      {hint && <p className={styles.hint}>{hint}</p>}
      {children}
    </section>
  )
}
