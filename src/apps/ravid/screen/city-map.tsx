import type { Ref } from 'react'
import type { OasisLayout } from '../layout/layout.ts'
import type { OasisTarget } from '../layout/walking.ts'
import styles from './city.module.css'
import { targetOnMap } from './targets.ts'

interface CityMapProps {
  /** `openCity` paints the map on this canvas. */
  readonly ref: Ref<HTMLCanvasElement>
  readonly layout: OasisLayout
  readonly onGo: (target: OasisTarget) => void
}

/** The small map: a press on a place leads there. */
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
