import styles from './meter.module.css'

interface MeterProps {
  /** What is measured, for screen readers. */
  label: string
  /** Percent. */
  value: number
  tone?: 'good' | 'bad'
}

/** How much of something there is, as a bar. */
export const Meter = ({ label, value, tone }: MeterProps) => (
  <meter
    className={styles.meter}
    min={0}
    max={100}
    value={Math.max(0, Math.min(100, value))}
    aria-label={label}
    data-tone={tone}
  />
)
