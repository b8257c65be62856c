import { CityIcon } from '../../../icons/city-icon.tsx'
import { CITY_OVERLAYS, type CityOverlay, overlayLegend } from '../../../map/ground/overlays.ts'
import type { CityGame } from '../../game.ts'
import styles from './reports.module.css'

const OVERLAYS: Readonly<Record<CityOverlay, readonly [name: string, icon: string]>> = {
  land: ['Land value', 'money'],
  pollution: ['Pollution', 'coal'],
  crime: ['Crime', 'police'],
  traffic: ['Traffic', 'road'],
  police: ['Police', 'police'],
  fire: ['Fire cover', 'fire'],
  health: ['Health', 'clinic'],
  education: ['Education', 'school'],
  parks: ['Parks', 'park'],
  power: ['Power', 'power'],
  water: ['Water', 'water'],
  zones: ['Zones', 'zones'],
}

/** Lays one of the city's maps over it, and explains the colours. */
export function MapsPicker({ game: { controls, change } }: { game: CityGame }) {
  const { overlay } = controls
  const choices = [null, ...CITY_OVERLAYS]
  return (
    <>
      <div className={styles.maps}>
        {choices.map((key) => {
          const [name, icon] = key ? OVERLAYS[key] : ['The city', 'city']
          return (
            <button
              key={name}
              type="button"
              aria-pressed={key === overlay}
              onClick={() => change((now) => ({ ...now, overlay: key }))}
            >
              <CityIcon name={icon} size={26} />
              {name}
            </button>
          )
        })}
      </div>
      {overlay ? (
        <Legend overlay={overlay} />
      ) : (
        <p className="quiet">Pick a map to see it over the city. Pick The city to go back.</p>
      )}
    </>
  )
}

function Legend({ overlay }: { overlay: CityOverlay }) {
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
