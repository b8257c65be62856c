// How large the picture is. Each pixel of the picture covers a whole number of the page's pixels, so that all look
// equal.

import type { PlayArea } from '../draw/games/view.ts'

interface Size {
  readonly w: number
  readonly h: number
  /** How many of the page's pixels one pixel of the picture is wide. */
  readonly scale: number
}

const LEAST = 160

/** 360 x 640 gives 180 x 320, each pixel twice as large. */
export function pictureSize(width: number, height: number): Size {
  const scale = Math.min(5, Math.max(2, Math.round(Math.min(width / 320, height / 224))))
  return { w: Math.max(LEAST, Math.floor(width / scale)), h: Math.max(LEAST, Math.floor(height / scale)), scale }
}

/** The least height that is kept free for the keys, in pixels of the page. */
const KEYS = 56

/**
 * Returns the part of the picture that the strip above and the keys below leave free, with a small gap. `strip` and
 * `keys` are heights in pixels of the page.
 */
export const playArea = ({ w, h, scale }: Size, strip: number, keys: number): PlayArea => ({
  w,
  h,
  top: Math.ceil((strip + 10) / scale),
  bottom: h - Math.ceil((Math.max(KEYS, keys) + 16) / scale),
})
