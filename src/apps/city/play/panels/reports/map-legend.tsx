import { type CityOverlay, overlayLegend } from '../../../map/ground/overlays.ts'
import styles from './reports.module.css'

/** What the colours of the tiles mean while the map shows traffic, power or the like. */
export function MapLegend({ overlay }: { overlay: CityOverlay }) {
  const { title, stops, gradient } = overlayLegend(overlay)
  return (
    <div className={styles.legend}>
      <b>{title}</b>
      {gradient && <i style={{ background: gradient }} />}
      <ul data-ends={Boolean(gradient)}>
        {stops.map(({ color, label }) => (
          <li key={label}>
            {!gradient && <i style={{ background: color }} />}
            {label}
          </li>
        ))}
      </ul>
    </div>
  )
}
