// One picture of the map while it is drawn.
import type { Box } from './projection.ts'

export interface Frame {
  readonly pen: CanvasRenderingContext2D
  /** The canvas pixel of the map's top corner, and canvas pixels to one of the map. */
  readonly ox: number
  readonly oy: number
  readonly zoom: number
  /** What is seen, in map pixels. */
  readonly view: Box
  /** Milliseconds, and the seconds since the picture before. */
  readonly now: number
  readonly dt: number
  /** Canvas pixels to one of the page. */
  readonly dpr: number
}

/** Pixels of the map are drawn as squares where they fill whole ones of the screen. */
export const isCrisp = (zoom: number): boolean => zoom >= 1 && Number.isInteger(zoom)
