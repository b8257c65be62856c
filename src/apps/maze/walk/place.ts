// Puts players at a place, and chooses the direction in which they look at the start of a run.
import { keyX, keyY, toWorld } from '../layout/ground/grid.ts'
import type { MazeWorld } from '../world.ts'

/** Height of the eyes above the floor. */
export const EYES = 4.2

/** Puts the player somewhere, at rest and on the floor. */
export function standAt({ player, ground }: Pick<MazeWorld, 'player' | 'ground'>, x: number, z: number): void {
  const floor = ground.floorAt(x, z)
  Object.assign(player, { x, z, floor, y: floor + EYES, vx: 0, vz: 0, h: 0, up: 0 })
}

/** Returns the direction in which the player looks at the start of a run: towards the nearest door. */
export function firstLook({ maze }: Pick<MazeWorld, 'maze'>): number {
  const doors = [...maze.doors.keys()].map((key) => ({ x: toWorld(keyX(key)), z: toWorld(keyY(key)) }))
  const { x, z } = doors.reduce((best, door) => (away(door) < away(best) ? door : best), { x: 0, z: -Infinity })
  return Math.atan2(-x, -z)
}

const away = ({ x, z }: { x: number; z: number }): number => x * x + z * z
