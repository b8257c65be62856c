// Which part of a floor the picture shows.
import type { PlayArea } from '../draw/games/view.ts'
import { FLOOR_COLS, FLOOR_ROWS } from './records.ts'

/** A game's picture begins up to this many pixels below the strip at the top. A floor begins right at the strip. */
const STRIP_GAP = 5

/**
 * Which pixel of the floor is in the picture's upper left corner. The player stays in the middle, except near the
 * edges.
 */
export function cameraAt({ w, top, bottom }: PlayArea, { x, y }: { x: number; y: number }): { cx: number; cy: number } {
  // Keep the floor's upper wall and its doors clear of the strip above and the buttons below. If the screen is taller
  // than the floor, more of the extra room is above the floor than below it.
  return {
    cx: follow(FLOOR_COLS * 16, 0, w, x, 0.5),
    cy: follow(FLOOR_ROWS * 16, top - STRIP_GAP, bottom, y - 20, 0.75),
  }
}

/**
 * Returns where the picture has to begin so that `at` is in the middle between `from` and `to`, with nothing beyond the
 * floor in sight. If the floor is too small to fill that space, `shareBefore` of what is left over comes before the
 * floor.
 */
function follow(size: number, from: number, to: number, at: number, shareBefore: number): number {
  const spare = to - from - size
  if (spare >= 0) return -Math.round(from + shareBefore * spare)
  return Math.round(Math.max(-from, Math.min(size - to, at - (from + to) / 2)))
}
