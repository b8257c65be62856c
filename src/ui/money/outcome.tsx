import type { ReactNode } from 'react'
import { Icon } from '../icon.tsx'
import styles from './outcome.module.css'

interface OutcomeProps {
  /** Who it went to or came from: 96 high, 128 where money arrived. */
  picture: ReactNode
  /** It is done for certain. */
  done?: boolean
  amount: ReactNode
  title: ReactNode
  line?: ReactNode
  /** Money arrived: the page shows the evening sky. */
  sky?: boolean
}

/** What a payment came to, large enough for two people to see. */
export const Outcome = ({ picture, done, amount, title, line, sky }: OutcomeProps) => (
  <section
    role="status"
    data-sky={sky || undefined}
    className={sky ? `${styles.outcome} ${styles.sky}` : styles.outcome}
  >
    <span className={styles.picture}>
      {picture}
      {done && (
        <span className={styles.seal}>
          <Icon name="done" size={20} />
        </span>
      )}
    </span>
    {amount}
    <h2>{title}</h2>
    {line && <p>{line}</p>}
  </section>
)
