import styles from './spinner.module.css'

/**
 * A turning ring, by default about as high as the text beside it. Screen readers say its label; without a label, they
 * skip the ring.
 */
export function Spinner({ label, size = '1.15em' }: { label?: string; size?: number | string }) {
  const ring = <span className={styles.ring} style={{ width: size, height: size }} aria-hidden="true" />
  if (!label) return ring
  return (
    <span role="status" className={styles.labelled}>
      {ring}
      {label}
    </span>
  )
}

interface ProgressBarProps {
  /** What is under way, for screen readers. */
  label: string
  /** Percent; without it, the bar only shows that something is under way. */
  value?: number
}

export function ProgressBar({ label, value }: ProgressBarProps) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value}
      className={styles.bar}
    >
      <div className={value === undefined ? styles.wandering : styles.fill} style={{ width: `${value ?? 30}%` }} />
    </div>
  )
}
