import { flagDataUrl } from './flag.ts'
import styles from './flag-view.module.css'
import type { FlagSpec } from './nation.ts'

/** A flag so many pixels high, half as wide again. With a title it is a picture for screen readers, too. */
export const FlagView = ({ flag, h = 20, title }: { flag: FlagSpec | null; h?: number; title?: string }) => (
  <img
    className={styles.flag}
    src={flagDataUrl(flag)}
    width={Math.round(1.5 * h)}
    height={h}
    alt={title ?? ''}
    title={title}
    draggable={false}
  />
)
