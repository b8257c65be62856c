import { setRetroMode } from './mode.ts'
import styles from './retro-exit.module.css'

/** Leaves the text-mode display. Only shown while that is on. */
export function RetroExit({ label, title }: { label: string; title: string }) {
  return (
    <button type="button" title={title} className={styles.exit} onClick={() => setRetroMode(false)}>
      {label}
    </button>
  )
}
