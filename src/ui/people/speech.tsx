import type { ReactNode } from 'react'
import styles from './speech.module.css'

interface SpeechProps {
  /** The speaker's face; none for a line that follows another of the same person. */
  face?: ReactNode
  name?: ReactNode
  /** When it was said, and other small words after the name. */
  at?: ReactNode
  /** Whether only the people in the room can read it. It then stands in a bubble. */
  sealed?: boolean
  /** Said by the user. */
  own?: boolean
  children: ReactNode
}

/** What somebody said. If everybody can read it, it stands on the page without a bubble, unless the user said it. */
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
