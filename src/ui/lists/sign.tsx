import { Icon, type IconName } from '../icon.tsx'
import styles from './sign.module.css'

/** An icon in place of a face, for things that no person stands behind. */
export const Sign = ({ name }: { name: IconName }) => (
  <span className={styles.sign}>
    <Icon name={name} />
  </span>
)
