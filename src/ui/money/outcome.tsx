import { type ReactNode, useId } from 'react'
import { Icon } from '../icon.tsx'
import styles from './outcome.module.css'

interface OutcomeProps {
  /** The face of the other person, or an icon. 96 pixels high, or 128 if money arrived. */
  picture: ReactNode
  /** Whether it is certain that the payment is done; the picture then gets a tick. */
  done?: boolean
  amount: ReactNode
  title: ReactNode
  line?: ReactNode
  /** Whether money arrived. The page then shows the evening sky. */
  sky?: boolean
  /**
   * Pass this if the outcome replaces the form that had the focus. The outcome then takes the focus, and screen readers
   * read it out. Otherwise, they announce it as a status.
   */
  focused?: boolean
}

const readHere = (element: HTMLElement | null) => element?.focus()

/** How a payment ended, large enough for two people to see. */
export function Outcome({ picture, done, amount, title, line, sky, focused }: OutcomeProps) {
  const id = useId()
  const told = focused
    ? {
        ref: readHere,
        tabIndex: -1,
        role: 'group',
        'aria-labelledby': `${id}-title`,
        'aria-describedby': line ? `${id}-line` : undefined,
      }
    : { role: 'status' }
  return (
    <section {...told} data-sky={sky || undefined} className={sky ? `${styles.outcome} ${styles.sky}` : styles.outcome}>
      <span className={styles.picture}>
        {picture}
        {done && (
          <span className={styles.seal}>
            <Icon name="done" size={20} />
          </span>
        )}
      </span>
      {amount}
      <h2 id={`${id}-title`}>{title}</h2>
      {line && <p id={`${id}-line`}>{line}</p>}
    </section>
  )
}
