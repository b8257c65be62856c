import type { ReactNode } from 'react'
import styles from './swap-box.module.css'

export interface SwapBoxProps {
  title: string
  mark: ReactNode
  /** The text below the amount. If there is none, its line stays empty, so that nothing moves when a text appears. */
  note: ReactNode
  children: ReactNode
}

/** One half of a swap: what the user gives, or what they get. */
export function SwapBox({ title, mark, note, children }: SwapBoxProps) {
  return (
    <section aria-label={title} className={styles.box}>
      <h2>{title}</h2>
      <div className={styles.row}>
        {mark && <span className={styles.mark}>{mark}</span>}
        {children}
      </div>
      <p>{note}</p>
    </section>
  )
}
