/*
 * Lays out one button for each building and a last one for the arena, in a fieldset that starts
 * hidden. `HouseNames` finds a button by its index, so the order must stay that of `buildings`
 * with the arena at the end: with 12 buildings, the arena is child 12. `memo` helps only while
 * `layout` and `onGo` stay the same objects.
 */
import { type CSSProperties, memo, type Ref } from 'react'
import type { OasisLayout } from '../layout/layout.ts'
import type { OasisTarget } from '../layout/walking.ts'
import styles from './city.module.css'
import { ARENA_HUE } from './targets.ts'

interface HouseLabelsProps {
  readonly ref: Ref<HTMLFieldSetElement>
  readonly layout: OasisLayout
  readonly onGo: (target: OasisTarget) => void
}

/** The names of the houses, shown while the user looks at the city from above. `HouseNames` puts them in place. */
export const HouseLabels = memo(({ ref, layout: { buildings, arena }, onGo }: HouseLabelsProps) => (
  <fieldset ref={ref} hidden aria-label="Go to a door" className={styles.labels}>
    {buildings.map((building) => (
      <button
        key={building.app.id}
        type="button"
        title={`Go to ${building.app.name}`}
        className={building.lot ? styles.lot : undefined}
        style={{ '--hue': building.hue } as CSSProperties}
        onClick={() => onGo({ building })}
      >
        {building.app.name}
      </button>
    ))}
    <button
      type="button"
      title="Go to the Arena"
      style={{ '--hue': ARENA_HUE } as CSSProperties}
      onClick={() => onGo({ arena })}
    >
      The Arena
    </button>
  </fieldset>
))
