import styles from './charts.module.css'
import { pathOf } from './path.ts'

interface SparkProps {
  values: readonly number[]
  /** `up` and `down` say how a price moved; `old` says that the price is out of date. */
  tone?: 'up' | 'down' | 'old'
  /** The values at the lower and the upper edge; by default, the lowest and the highest of `values`. */
  range?: readonly [low: number, high: number]
}

/** Shows how a number changed, in a line as small as a word. */
export function Spark({ values, tone, range = [Math.min(...values), Math.max(...values)] }: SparkProps) {
  if (values.length < 2) return null
  const places = values.map((_, at) => at / (values.length - 1))
  return (
    <svg
      viewBox="0 0 64 18"
      aria-hidden="true"
      className={[styles.spark, tone && styles[tone]].filter(Boolean).join(' ')}
    >
      <path d={pathOf(places, values, { width: 64, height: 18, margin: 1, range })} />
    </svg>
  )
}
