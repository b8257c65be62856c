import styles from './leader.module.css'

/** The tone of an approval in percent: good from 65, fair from 45. */
export const gaugeTone = (percent: number): 'good' | 'fair' | 'poor' =>
  percent >= 65 ? 'good' : percent >= 45 ? 'fair' : 'poor'

/** A share of the people, in words and as a bar. */
export const Gauge = ({ pct, label }: { pct: number; label: string }) => (
  <div className={styles.gauge} data-tone={gaugeTone(pct)}>
    <span aria-hidden="true">{label}</span>
    <meter min={0} max={100} value={pct} aria-label={label} />
  </div>
)
