import { type ReactNode, useId } from 'react'
import { Details } from '#ui/lists/details.tsx'
import styles from './settings.module.css'

interface BlockProps {
  title: string
  /** Set if the row around the block already shows the same title. The title is then hidden. */
  alone?: boolean
  /** Explains the settings in this block. Folded, unless it is a short text. */
  hint?: ReactNode
  children?: ReactNode
}

const TWO_LINES = 110

/** A group of settings with a title. */
export function Block({ title, alone, hint, children }: BlockProps) {
  const id = useId()
  const isShort = typeof hint === 'string' && hint.length <= TWO_LINES
  return (
    <section aria-labelledby={id} className={styles.block}>
      <h2 id={id} className={alone ? 'unseen' : undefined}>
        {title}
      </h2>
      {isShort && <p className={styles.hint}>{hint}</p>}
      {children && <div className={styles.card}>{children}</div>}
      {hint && !isShort && <Details>{hint}</Details>}
    </section>
  )
}
