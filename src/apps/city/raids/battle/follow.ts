// The map goes along with the troops, until the player looks elsewhere.
import type { CityView } from '../../map/city-view.ts'
import type { Spot } from '../../map/projection.ts'

/** So long the map stays where the player put it. */
const LEFT_ALONE_MS = 8_000
/** The map has two thirds of its way behind it after so long. */
const EASE_MS = 400
/** Tiles that the troops may be off the middle before it moves. */
const SLACK = 0.5
/** So much of the fight the map takes to find its size and its zoom: nobody has moved it yet. */
const OPENING_MS = 1_000

/** Takes the map along, once a frame; `now` and `ms` are the frame's, and a long one counts as a short one in `ms`. */
export function follower(map: Pick<CityView, 'looksAt' | 'center'>) {
  let put: Spot | null = null
  let opened = 0
  let aloneUntil = 0
  return (troops: Spot | null, now: number, ms: number): void => {
    const looksAt = map.looksAt()
    opened += ms
    // Somebody else moved it since.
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
    // It stays within its edges.
    put = map.looksAt()
  }
}
