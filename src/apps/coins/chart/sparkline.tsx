import styles from './chart.module.css'
import { sparkPoints } from './layout.ts'

/** A coin's recent closing prices as a small line, no bigger than a word. */
export function Sparkline({ closes, up }: { closes: readonly number[]; up: boolean }) {
  const points = sparkPoints(closes)
  return (
    <svg width={80} height={24} viewBox="0 0 80 24" aria-hidden="true" className={styles.spark}>
      {points ? (
        <polyline points={points} strokeWidth={1.6} className={up ? styles.up : styles.down} />
      ) : (
        <line x1={0} x2={80} y1={12} y2={12} strokeWidth={1.5} className={styles.still} />
      )}
    </svg>
  )
}
