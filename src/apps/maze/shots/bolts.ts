// Moves the bolts of the crossbow. They stay in the foes and walls that they hit.
import { hurtFoe } from '../foes/hurt-foe.ts'
import type { MazeWorld } from '../world.ts'
import { blowTorches, breakProp } from './bursts.ts'
import type { MazeBolt } from './fight.ts'
import { sparkAt } from './puffs.ts'
import { aimDirection, aimOrigin, along, distance, marchRay, rayFoes } from './rays.ts'

const SPEED = 70
const FALL = 3.5
const HARM = 45
/** How far in front of the player's eyes or hand a bolt starts. Its tip is one unit farther ahead. */
const AHEAD = 1.4

export function shootBolt(world: MazeWorld): void {
  const dir = aimDirection(world, 0.004)
  const v = { x: dir.x * SPEED, y: dir.y * SPEED, z: dir.z * SPEED }
  world.fight.flying.push({ ...along(aimOrigin(world), dir, AHEAD), v, foe: null })
}

export function stepBolts(world: MazeWorld, dt: number): void {
  const { flying } = world.fight
  for (const bolt of [...flying]) if (!fly(world, bolt, dt)) flying.splice(flying.indexOf(bolt), 1)
}

/** Moves a bolt; returns false once it no longer flies. */
function fly(world: MazeWorld, bolt: MazeBolt, dt: number): boolean {
  const { fight, isFromAbove } = world
  const { v } = bolt
  v.y -= FALL * dt
  const speed = Math.hypot(v.x, v.y, v.z)
  if (speed * dt === 0) return true
  const dir = { x: v.x / speed, y: v.y / speed, z: v.z / speed }
  // Search from behind the bolt. A new bolt can then also hit something directly in front of the player's eyes.
  const from = along(bolt, dir, -AHEAD)
  const reach = AHEAD + 1 + speed * dt
  const wall = marchRay(world, from, dir, reach, isFromAbove)
  const met = rayFoes(fight.foes, from, dir, reach, isFromAbove)
  if (met && !(wall && distance(from, wall.at) < met.far)) {
    const { foe, at } = met
    const { x, y, z } = along(at, dir, -0.7)
    hurtFoe(world, foe, HARM, at)
    fight.stuck.add({ x: x - foe.x, y: y - foe.floor, z: z - foe.z, v: dir, foe })
    return false
  }
  if (wall) {
    if (wall.prop) breakProp(world, wall.prop, 1)
    else if (!wall.isDoor) {
      blowTorches(world, wall.at, 0)
      sparkAt(world, along(wall.at, wall.normal, 0.2), 0.6, 0.08)
      fight.stuck.add({ ...along(wall.at, dir, -0.75), v: dir, foe: null })
    }
    return false
  }
  Object.assign(bolt, along(bolt, v, dt))
  return true
}
