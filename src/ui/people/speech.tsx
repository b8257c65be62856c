import type { ReactNode } from 'react'
import styles from './speech.module.css'

interface SpeechProps {
  /** The speaker's face; none for a line that follows another of the same person. */
  face?: ReactNode
  name?: ReactNode
  /** When, and other small words behind the name. */
  at?: ReactNode
  /** Only those in the room can read it: it stands in a bubble. */
  sealed?: boolean
  /** Said by the user. */
  own?: boolean
  children: ReactNode
}

/** What somebody said. In the open it lies flat on the page. */
export const Speech = ({ face, name, at, sealed, own, children }: SpeechProps) => (
  <div className={[styles.speech, sealed && styles.sealed, own && styles.own].filter(Boolean).join(' ')}>
    {face && <span className={styles.face}>{face}</span>}
    {(name || at) && (
      <p className={styles.who}>
        {name && <b>{name}</b>} {at && <small>{at}</small>}
      </p>
    )}
    <div className={styles.said}>{children}</div>
  </div>
)
