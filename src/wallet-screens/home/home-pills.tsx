import styles from './home.module.css'

interface HomePillsProps {
  onSend: () => void
  onReceive: () => void
  /** The activity panel is open. */
  activity: boolean
  onActivity: () => void
}

/** The three round buttons of the home. */
export function HomePills({ onSend, onReceive, activity, onActivity }: HomePillsProps) {
  return (
    <fieldset aria-label="Send, receive, activity" className={styles.pills}>
      <button type="button" onClick={onSend}>
        <span aria-hidden="true">↑</span>
        Send
      </button>
      <button type="button" onClick={onReceive}>
        <span aria-hidden="true">↓</span>
        Receive
      </button>
      <button type="button" aria-expanded={activity} onClick={onActivity}>
        <span aria-hidden="true">≡</span>
        Activity
      </button>
    </fieldset>
  )
}
