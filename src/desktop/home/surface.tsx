import { memo } from 'react'
import { useNotifications } from '#ui/notices/notices.ts'
import { hasLand, Land, liveIdOf } from '../wallpapers/land/land.tsx'
import { LiveWall } from '../wallpapers/live-wall.tsx'
import { useDesk } from './desk.ts'
import styles from './surface.module.css'

/**
 * What some wallpapers draw behind the icons: moving pictures, and hills with the app's mascot, the vyk. It wakes up
 * while a notice pops up. `floor` is the height of the bar that covers the lower edge, and `seat` is where the vyk
 * lies: 0 is the left edge, 1 the right one.
 */
export const Surface = memo(({ floor, seat }: { floor: number; seat: number }) => {
  const { look } = useDesk()
  const { pops } = useNotifications()
  const live = liveIdOf(look.wall)
  return (
    <div aria-hidden="true" className={styles.surface}>
      {live && <LiveWall id={live} dim={look.dim} />}
      {hasLand(look.wall) && (
        <div style={look.dim > 0 ? { opacity: 1 - look.dim } : undefined}>
          <Land wall={live} floor={floor} seat={seat} vyk={pops.length > 0 ? 'awake' : 'asleep'} />
        </div>
      )}
    </div>
  )
})
