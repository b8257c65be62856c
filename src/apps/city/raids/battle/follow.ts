// Moves the map along with the troops. If the player moves the map, it stays there for some seconds.
import type { CityView } from '../../map/city-view.ts'
import type { Spot } from '../../map/projection.ts'

/** How long the map stays where the player put it. */
const LEFT_ALONE_MS = 8_000
/** How long the map takes to cover about two thirds of its way. */
const EASE_MS = 400
/** How many tiles the troops can be away from the middle before the map moves. */
const SLACK = 0.5
/**
 * How long the map takes at the start to find its size and zoom. If it moves in that time, the player did not move it.
 */
const OPENING_MS = 1_000

/**
 * Returns a function that moves the map along. Call it once a frame. `now` is the frame's time, and `ms` the time since
 * the frame before. Limit `ms`, so that one slow frame does not use up the opening.
 */
export function follower(map: Pick<CityView, 'looksAt' | 'center'>) {
  let put: Spot | null = null
  let opened = 0
  let aloneUntil = 0
  return (troops: Spot | null, now: number, ms: number): void => {
    const looksAt = map.looksAt()
    opened += ms
    // If the player has moved the map since the last frame, leave it there for a while.
    if (put && opened > OPENING_MS && Math.hypot(looksAt.x - put.x, looksAt.y - put.y) > 0.01)
      aloneUntil = now + LEFT_ALONE_MS
    put = looksAt
    if (!troops || now < aloneUntil) return
    const dx = troops.x - looksAt.x
    const dy = troops.y - looksAt.y
    const off = Math.hypot(dx, dy)
    if (off <= SLACK) return
    const way = (1 - SLACK / off) * (1 - Math.exp(-ms / EASE_MS))
    map.center(looksAt.x + dx * way, looksAt.y + dy * way)
    // Ask the map where it is now, because it can't move past its edges.
    put = map.looksAt()
  }
}
