import type { ReactNode } from 'react'
import styles from './speech.module.css'

interface SpeechProps {
  /** The speaker's face. Leave it out if the same person also said the line before. */
  face?: ReactNode
  name?: ReactNode
  /** The time, and other small words to show after the name. */
  at?: ReactNode
  /** Whether only the people in the room can read these words. The words then stand in a bubble. */
  sealed?: boolean
  /** Shows the words as the user's own: on the right, in a bubble. */
  own?: boolean
  children: ReactNode
}

/** Shows something that somebody said. It stands in a bubble if `own` or `sealed` is set. */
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
