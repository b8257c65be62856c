import type { WallSpot } from '../../layout/types.ts'

/** A picture on a wall. Sizes are in units of the maze. */
export interface Hanging {
  readonly spot: WallSpot
  readonly wide: number
  /** How high the middle of the picture hangs above the floor. */
  readonly high: number
  /** The painted picture; null until it is painted, and if painting failed. */
  picture: HTMLCanvasElement | null
  /** Paints the picture; null after it has been called. */
  paint: (() => HTMLCanvasElement | Promise<HTMLCanvasElement | null>) | null
}
