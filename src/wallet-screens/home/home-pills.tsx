/*
 * Draws three labelled buttons and keeps no state: the caller owns whether the activity panel is
 * open and passes it back in as `activity`.
 */
import { Icon, type IconName } from '#ui/icon.tsx'
import styles from './home.module.css'

interface HomePillsProps {
  /** False without a network. */
  canSend: boolean
  onSend: () => void
  onReceive: () => void
  /** Whether the activity panel is open. */
  activity: boolean
  /**
   * Only reports the press; the caller must flip `activity` itself.
   */
  onActivity: () => void
}

/** The three round buttons on the home screen. */
export const HomePills = ({ canSend, onSend, onReceive, activity, onActivity }: HomePillsProps) => (
  <fieldset aria-label="Send, receive, activity" className={styles.pills}>
    <button type="button" disabled={!canSend} onClick={onSend}>
      <Round name="send" />
      Send
    </button>
    <button type="button" onClick={onReceive}>
      <Round name="receive" />
      Receive
    </button>
    <button type="button" aria-expanded={activity} onClick={onActivity}>
      <Round name="activity" />
      Activity
    </button>
  </fieldset>
)

/**
 * Declared after its user, which works because it is first read on render.
 */
const Round = ({ name }: { name: IconName }) => (
  <span>
    <Icon name={name} size={22} />
  </span>
)
