import type { ByClass } from '../../sim/rules/zones.ts'
import { formatCityCount } from '../../words.ts'
import styles from './demand-meter.module.css'

const CLASSES = ['r', 'c', 'i'] as const
const FULL = 2_000

/** Where a bar begins, from the top, and how long it is, in percent. It grows up or down from the middle. */
function demandBar(value: number): { top: number; height: number } {
  const height = Math.round(Math.min(1, Math.abs(value) / FULL) * 50)
  return { top: value > 0 ? 50 - height : 50, height }
}

const signed = (value: number) => (value > 0 ? '+' : '') + formatCityCount(value)

/** How much the city wants more homes, shops and factories. A bar below the middle means that there are too many. */
export const DemandMeter = ({ demand }: { demand: ByClass }) => {
  const { r, c, i } = demand
  return (
    <div
      className={styles.demand}
      role="img"
      title={`Demand: R ${signed(r)}, C ${signed(c)}, I ${signed(i)}`}
      aria-label={`Demand for homes ${r}, shops ${c}, industry ${i}`}
    >
      {CLASSES.map((key) => {
        const { top, height } = demandBar(demand[key])
        return (
          <span key={key} data-zone={key}>
            <i>
              <i style={{ top: `${top}%`, height: `${height}%` }} />
            </i>
            {key.toUpperCase()}
          </span>
        )
      })}
    </div>
  )
}
