/*
 * Draws a miniature of the desktop from the look it is given: the moving wallpaper or the land, a
 * few marks and the clock. It keeps no state, so it follows each new look, but its clock stands
 * still at `at`.
 */
import type { LookSettings } from '#common/types/look.ts'
import { isLiveWall } from '#ui/look/live-walls.ts'
import { clockCycle } from '../home/clock-cycle.ts'
import { hasLand, Land, liveIdOf } from '../wallpapers/land/land.tsx'
import { LiveWall } from '../wallpapers/live-wall.tsx'
import styles from './personalize.module.css'

interface PreviewProps {
  look: LookSettings
  narrow: boolean
  /** When the screen was opened. */
  at: number
}

/** A small picture of the desk as it looks now. */
export function Preview({ look: { wall, dim, clock }, narrow, at }: PreviewProps) {
  // The empty list selects the default locale. The user's clock setting is spread last, so it can
  // override the options before it.
  const time = new Intl.DateTimeFormat([], { hour: 'numeric', minute: '2-digit', ...clockCycle(clock) })
  return (
    <div aria-hidden="true" className={styles.preview}>
      {wall.kind === 'live' && isLiveWall(wall.id) && <LiveWall id={wall.id} dim={dim} />}
      {hasLand(wall) && <Land wall={liveIdOf(wall)} floor={12} dot={1} />}
      {[8, 26, 44].map((top) => (
        <i key={top} style={{ top: `${top}%` }} />
      ))}
      <b />
      <s>{!narrow && clock !== 'off' && time.format(at)}</s>
    </div>
  )
}
