import { Icon, type IconName } from '../icon.tsx'
import styles from './sign.module.css'

/** An icon that stands in a list where other rows show a face. */
export const Sign = ({ name }: { name: IconName }) => (
  <span className={styles.sign}>
    <Icon name={name} />
  </span>
)
