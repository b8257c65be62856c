import type { WallSpot } from '../../layout/types.ts'

/** A picture on a wall, in units. */
export interface Hanging {
  readonly spot: WallSpot
  readonly wide: number
  /** How high its middle hangs above the floor. */
  readonly high: number
  /** Null until the player comes near, and for good if the picture could not be loaded. */
  picture: HTMLCanvasElement | null
  /** Makes the picture; null once it was called. */
  paint: (() => HTMLCanvasElement | Promise<HTMLCanvasElement | null>) | null
}
