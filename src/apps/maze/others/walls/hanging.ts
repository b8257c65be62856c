import type { WallSpot } from '../../layout/types.ts'

/** A picture on a wall. Its sizes are in units. */
export interface Hanging {
  readonly spot: WallSpot
  readonly wide: number
  /** How high the middle of the picture hangs above the floor. */
  readonly high: number
  /** Null until the player comes near, and for good if the picture could not be loaded. */
  picture: HTMLCanvasElement | null
  /** Makes the picture; null once it was called. */
  paint: (() => HTMLCanvasElement | Promise<HTMLCanvasElement | null>) | null
}
