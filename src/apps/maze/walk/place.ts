import type { MazeWorld } from '../world.ts'

/** Height of the eyes above the floor. */
export const EYES = 4.2

/** Puts the player somewhere, at rest and on the floor. */
export function standAt({ player, ground }: Pick<MazeWorld, 'player' | 'ground'>, x: number, z: number): void {
  const floor = ground.floorAt(x, z)
  Object.assign(player, { x, z, floor, y: floor + EYES, vx: 0, vz: 0, h: 0, up: 0 })
}
