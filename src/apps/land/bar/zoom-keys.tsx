import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import type { LandMap } from '../map/land-map.ts'
import styles from './bar.module.css'

export const ZoomKeys = ({ map, isWorld }: { map: LandMap; isWorld: boolean }) => (
  <div data-float className={styles.zoom}>
    <IconButton label="closer" onClick={() => map.zoomStep(1)}>
      <Icon name="add" />
    </IconButton>
    <IconButton label="further" disabled={isWorld} onClick={() => map.zoomStep(-1)}>
      <Icon name="minimize" />
    </IconButton>
  </div>
)
