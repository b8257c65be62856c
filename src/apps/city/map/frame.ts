// What is needed to draw one frame of the map.
import type { Box } from './projection.ts'

export interface Frame {
  readonly pen: CanvasRenderingContext2D
  /**
   * Where the map's top corner is on the canvas (`ox`, `oy`), and how many canvas pixels make one map pixel (`zoom`).
   */
  readonly ox: number
  readonly oy: number
  readonly zoom: number
  /** The part of the map in view, in map pixels. */
  readonly view: Box
  /** `now` is in milliseconds; `dt` is the time since the last frame in seconds, at most 0.1. */
  readonly now: number
  readonly dt: number
  /** Canvas pixels for each page pixel. */
  readonly dpr: number
}

/** Whether map pixels are drawn as sharp squares: only where each one fills whole pixels of the screen. */
export const isCrisp = (zoom: number): boolean => zoom >= 1 && Number.isInteger(zoom)
