/*
 * Draws a button for each overlay and one for the plain city, and below them the legend of the
 * overlay that is on. The choice isn't kept here but in the game's `controls.overlay`, which a
 * click changes and which decides the pressed button and the legend.
 */
import { CityIcon } from '../../../icons/city-icon.tsx'
import { CITY_OVERLAYS, type CityOverlay } from '../../../map/ground/overlays.ts'
import type { CityGame } from '../../game.ts'
import { MapLegend } from './map-legend.tsx'
import styles from './reports.module.css'

/**
 * Gives names and icons only; the order of the buttons comes from `CITY_OVERLAYS`. The names also
 * serve as React keys, so no two may be alike.
 */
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

/** Lets the player colour the tiles by traffic, power or the like, and says what the colours mean. */
export function MapsPicker({ game: { controls, change } }: { game: CityGame }) {
  const { overlay } = controls
  // Null stands for the city without an overlay. It goes through the same click handler as the
  // others, so picking it clears `overlay`.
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
        <MapLegend overlay={overlay} />
      ) : (
        <p className="quiet">Pick a map to see it over the city. Pick The city to go back.</p>
      )}
    </>
  )
}
