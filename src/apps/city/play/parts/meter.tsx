import styles from './meter.module.css'

interface MeterProps {
  /** What is measured, for screen readers. */
  label: string
  /** Percent. */
  value: number
  tone?: 'good' | 'bad'
}

/** How much of something there is, as a bar. */
export function Meter({ label, value, tone }: MeterProps) {
  const part = Math.max(0, Math.min(100, value))
  return (
    // biome-ignore lint/a11y/useSemanticElements: browsers draw the bar of their own meter above its line.
    <span
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={part}
      className={styles.meter}
      data-tone={tone}
    >
      <i style={{ width: `${part}%` }} />
    </span>
  )
}
