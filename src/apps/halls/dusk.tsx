import { Spinner } from '#ui/spinner.tsx'
import styles from './dusk.module.css'

/** What people see until the halls are built: an empty frame. */
export const Dusk = () => (
  <div className={styles.dusk}>
    <p>
      <Spinner label="Lighting the halls…" size={20} />
    </p>
  </div>
)
