import { Spinner } from '#ui/spinner.tsx'
import styles from './dawn.module.css'

/** What people see until the city is built. */
export const Dawn = () => (
  <div className={styles.dawn}>
    <p>
      <Spinner label="Raising the city…" size={20} />
    </p>
  </div>
)
