import type { Ref } from 'react'
import type { OasisLayout } from '../layout/layout.ts'
import type { OasisTarget } from '../layout/walking.ts'
import styles from './city.module.css'
import { targetOnMap } from './targets.ts'

interface CityMapProps {
  /** The canvas that `openCity` draws the map on. */
  readonly ref: Ref<HTMLCanvasElement>
  readonly layout: OasisLayout
  readonly onGo: (target: OasisTarget) => void
}

/** The small map of the city. Pressing a place on it takes the player there. */
export const CityMap = ({ ref, layout, onGo }: CityMapProps) => (
  <canvas
    ref={ref}
    width={520}
    height={520}
    role="img"
    aria-label="The city from above: click a building to go to its door"
    className={styles.map}
    onClick={({ currentTarget, clientX, clientY }) => {
      const { left, top, width } = currentTarget.getBoundingClientRect()
      const along = (pixels: number) => (2 * pixels * layout.bound) / width - layout.bound
      const target = targetOnMap(layout, along(clientX - left), along(clientY - top))
      if (target) onGo(target)
    }}
  />
)
