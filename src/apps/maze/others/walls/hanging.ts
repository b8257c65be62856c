import type { WallSpot } from '../../layout/types.ts'

/** A picture on a wall, in units. */
export interface Hanging {
  readonly spot: WallSpot
  readonly wide: number
  /** Its middle, above the floor. */
  readonly high: number
  /** Null until somebody came near; and for good, when it could not be had. */
  picture: HTMLCanvasElement | null
  /** Makes it, once. */
  paint: (() => HTMLCanvasElement | Promise<HTMLCanvasElement | null>) | null
}
