import styles from './retro-bar.module.css'

interface RetroBarProps {
  title: string
  /** The digits after the title. `retroWindowCode` makes them from a window's id. */
  code: string
  /** Without it, the [X] is only drawn and does nothing. */
  onClose?: () => void
}

/** The top line of a window's frame in the text-mode display. */
export function RetroBar({ title, code, onClose }: RetroBarProps) {
  return (
    <div className={styles.bar} data-retro="bar">
      <span className={styles.menu} data-retro="blink">
        MENU
      </span>
      <span className={styles.title}>
        {title} <span className={styles.code}>{code}</span>
      </span>
      {onClose ? (
        <button type="button" aria-label="close" className={styles.close} onClick={onClose}>
          [X]
        </button>
      ) : (
        <span className={styles.close}>[X]</span>
      )}
    </div>
  )
}
