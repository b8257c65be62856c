import { setRetroMode } from './mode.ts'
import styles from './retro-exit.module.css'

/** Puts the wallet back as it was; shown only in the text-mode display. */
export function RetroExit({ label, title }: { label: string; title: string }) {
  return (
    <button type="button" title={title} className={styles.exit} onClick={() => setRetroMode(false)}>
      {label}
    </button>
  )
}
