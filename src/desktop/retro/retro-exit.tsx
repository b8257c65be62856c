import { setRetroMode } from './mode.ts'
import styles from './retro-exit.module.css'

/** The button that leaves the text-mode display. Hidden while that display is off. */
export function RetroExit({ label, title }: { label: string; title: string }) {
  return (
    <button type="button" title={title} className={styles.exit} onClick={() => setRetroMode(false)}>
      {label}
    </button>
  )
}
