import { flagDataUrl } from './flag.ts'
import styles from './flag-view.module.css'
import type { FlagSpec } from './nation.ts'

/** A flag, `h` pixels high and 1.5 times as wide. With a title, screen readers also name the flag. */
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
