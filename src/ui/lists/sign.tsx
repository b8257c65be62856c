import { Icon, type IconName } from '../icon.tsx'
import styles from './sign.module.css'

/** In place of a face, where nobody stands behind a thing. */
export const Sign = ({ name }: { name: IconName }) => (
  <span className={styles.sign}>
    <Icon name={name} />
  </span>
)
