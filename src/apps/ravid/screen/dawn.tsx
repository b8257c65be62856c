import { Spinner } from '#ui/spinner.tsx'
import styles from './dawn.module.css'

/** Shown while the city is being built. */
export const Dawn = () => (
  <div className={styles.dawn}>
    <p>
      <Spinner label="Raising the city…" size={20} />
    </p>
  </div>
)
