// Which part of a floor the picture shows.
import type { PlayArea } from '../draw/games/view.ts'
import { FLOOR_COLS, FLOOR_ROWS } from './records.ts'

/** Games begin so much below the strip; a floor does not. */
const STRIP_GAP = 5

/** The floor's pixel in the picture's upper left corner: the player stays in the middle, except near the edges. */
export function cameraAt({ w, top, bottom }: PlayArea, { x, y }: { x: number; y: number }): { cx: number; cy: number } {
  // Between the strips the whole floor can be seen, the wall at its top and the doors at its foot. A tall window shows more of
  // the high wall than of the dark before it.
  return {
    cx: follow(FLOOR_COLS * 16, 0, w, x, 0.5),
    cy: follow(FLOOR_ROWS * 16, top - STRIP_GAP, bottom, y - 20, 0.75),
  }
}

/** Shows `at` in the middle of a stretch, and nothing beyond the floor while that fills it; else `before` of what is left over. */
function follow(size: number, from: number, to: number, at: number, before: number): number {
  const spare = to - from - size
  if (spare >= 0) return -Math.round(from + before * spare)
  return Math.round(Math.max(-from, Math.min(size - to, at - (from + to) / 2)))
}
