import styles from './status-line.module.css'
import { coreTexts, statusText } from './texts.ts'
import type { RetroStats } from './use-retro-stats.ts'

/** The top row of the screen: the time, frames per second, free memory, the processor's load, and the latest key. */
export function StatusLine({ stats }: { stats: RetroStats }) {
  return (
    <div aria-hidden="true" className={styles.line}>
      <span className={styles.text}>
        {statusText(stats)}
        {coreTexts(stats.busy, navigator.hardwareConcurrency).map((load, core) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the cores never change places
          <span key={core} className={styles.core}>
            {load}
          </span>
        ))}
      </span>
      <span className={styles.key}>{stats.key.slice(0, 18).padStart(18)}</span>
    </div>
  )
}
