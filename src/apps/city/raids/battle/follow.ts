// The map goes along with the troops, until the player looks elsewhere.
import type { Spot } from '../../map/projection.ts'

/** So long the map stays where the player put it. */
const LEFT_ALONE_MS = 8_000
/** The map has two thirds of its way behind it after so long. */
const EASE_MS = 700
/** Tiles that the troops may be off the middle before it moves. */
const SLACK = 1.5

/** Gives for each frame where the map should look next; null: it stays. `now` and `ms` are the frame's. */
export function follower() {
  let put: Spot | null = null
  let aloneUntil = 0
  return (looksAt: Spot, troops: Spot | null, now: number, ms: number): Spot | null => {
    // Somebody else moved it since.
    if (put && Math.hypot(looksAt.x - put.x, looksAt.y - put.y) > 0.01) aloneUntil = now + LEFT_ALONE_MS
    put = looksAt
    if (!troops || now < aloneUntil) return null
    const dx = troops.x - looksAt.x
    const dy = troops.y - looksAt.y
    const off = Math.hypot(dx, dy)
    if (off <= SLACK) return null
    const way = (1 - SLACK / off) * (1 - Math.exp(-ms / EASE_MS))
    put = { x: looksAt.x + dx * way, y: looksAt.y + dy * way }
    return put
  }
}
