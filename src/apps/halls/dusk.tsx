import { Spinner } from '#ui/spinner.tsx'
import styles from './dusk.module.css'

/** Shown while the halls load: an empty picture frame on a wall. */
export const Dusk = () => (
  <div className={styles.dusk}>
    <p>
      <Spinner label="Lighting the halls…" size={20} />
    </p>
  </div>
)
