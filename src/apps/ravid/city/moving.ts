import type { Group } from 'three'

/** A part of the city in which something moves. */
export interface Moving {
  group: Group
  /** Call this for each frame, with the animation's clock in milliseconds. */
  tick(time: number): void
}
