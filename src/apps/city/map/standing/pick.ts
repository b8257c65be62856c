// Which building lies under a finger or the mouse.
import { spriteSolidAt } from '../sprites/solid.ts'
import type { StandingItem } from './items.ts'

const AROUND = [
  [0, 0],
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
  [-1, -1],
  [1, 1],
  [-1, 1],
  [1, -1],
] as const

/** The frontmost building at a point of the map, or about `slop` pixels beside it. */
export function pickItem(
  items: readonly StandingItem[],
  px: number,
  py: number,
  slop: number,
  isSolid = spriteSolidAt,
): StandingItem | undefined {
  const points = slop > 0 ? AROUND : AROUND.slice(0, 1)
  return items.findLast(({ b, sp, left, top, w, h }) => {
    if (!b || px < left - slop || py < top - slop || px >= left + w + slop || py >= top + h + slop) return false
    return points.some(([dx, dy]) => isSolid(sp, Math.floor(px - left + dx * slop), Math.floor(py - top + dy * slop)))
  })
}
