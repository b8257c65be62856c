import type { Group } from 'three'

/** A part of the city that something moves in. */
export interface Moving {
  group: Group
  /** For each frame, by the animation's clock in milliseconds. */
  tick(time: number): void
}
