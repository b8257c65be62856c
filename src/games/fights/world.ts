// What a game tells the fights about its place. Lengths are in units of about a metre.
import type { Camera, Object3D } from 'three'

export interface Spot {
  readonly x: number
  readonly y: number
  readonly z: number
}

export interface Surface {
  /** How far away the surface is. */
  readonly t: number
  /** The direction in which the surface faces. */
  readonly n: Spot
}

export interface FightWorld {
  readonly scene: Object3D
  /** The player's eyes. */
  readonly camera: Camera
  /** How far away the first wall is, along a direction of length 1; `max` or more if there is none nearer. */
  blocked(from: Spot, direction: Spot, max: number): number
  /** The first surface met within `max`; null if there is none. */
  surface(from: Spot, direction: Spot, max: number): Surface | null
  /** The player: `y` is the height of their feet. They face (-sin yaw, 0, -cos yaw). */
  me(): Spot & { readonly yaw: number }
  /** Called when the player gets up after a knockout. Most worlds put the player back at the start. */
  respawn(): void
}
