// Upright walls for a small world. The player sees them, is stopped by them, and can shoot at them.
import { Color, DoubleSide, Mesh, MeshLambertMaterial } from 'three'
import type { Spot, Surface } from '../fights/world.ts'
import { Quads } from './quads.ts'

/** A wall as seen from above. */
export type Wall = readonly [minX: number, minZ: number, maxX: number, maxZ: number]

const BODY = 0.3

/**
 * Returns where a step ends. It goes along x first and then along z, each as far as the walls allow, so the player
 * slides along them.
 */
export function slidePast(walls: readonly Wall[], x: number, z: number, dx: number, dz: number, body = BODY) {
  const end = { x: x + dx, z: z + dz }
  for (const [minX, minZ, maxX, maxZ] of walls) {
    if (z <= minZ - body || z >= maxZ + body) continue
    if (dx > 0 && x <= minX - body) end.x = Math.min(end.x, minX - body)
    if (dx < 0 && x >= maxX + body) end.x = Math.max(end.x, maxX + body)
  }
  for (const [minX, minZ, maxX, maxZ] of walls) {
    if (end.x <= minX - body || end.x >= maxX + body) continue
    if (dz > 0 && z <= minZ - body) end.z = Math.min(end.z, minZ - body)
    if (dz < 0 && z >= maxZ + body) end.z = Math.max(end.z, maxZ + body)
  }
  return end
}

/** Returns where a ray first hits a wall or the ground; null if it hits nothing within reach. */
export function firstSurface(
  walls: readonly Wall[],
  high: number,
  from: Spot,
  way: Spot,
  reach: number,
): Surface | null {
  let found: Surface | null = null
  let best = reach
  if (way.y < 0 && from.y / -way.y < best) {
    best = from.y / -way.y
    found = { t: best, n: { x: 0, y: 1, z: 0 } }
  }
  for (const [minX, minZ, maxX, maxZ] of walls) {
    const sides = { x: [minX, maxX], y: [0, high], z: [minZ, maxZ] } as const
    let enter = 0
    let leave = best
    let side: keyof Spot | null = null
    for (const axis of ['x', 'y', 'z'] as const) {
      const [low, top] = sides[axis]
      const speed = way[axis]
      const at = from[axis]
      if (speed === 0 && (at < low || at > top)) leave = -1
      if (speed === 0) continue
      const near = ((speed > 0 ? low : top) - at) / speed
      if (near > enter) {
        enter = near
        side = axis
      }
      leave = Math.min(leave, ((speed > 0 ? top : low) - at) / speed)
    }
    // A ray that starts inside a wall doesn't hit that wall.
    if (side === null || enter >= leave) continue
    best = enter
    found = { t: enter, n: { x: 0, y: 0, z: 0, [side]: -Math.sign(way[side]) } }
  }
  return found
}

/** Makes walls. Add `model` to the scene, and pass `move` and `surface` to `kit.walk`, which makes the player. */
export function raiseWalls(walls: readonly Wall[], { high = 3, color = '#8a7aa8' } = {}) {
  const quads = new Quads()
  for (const [minX, minZ, maxX, maxZ] of walls) quads.block(minX, 0, minZ, maxX, high, maxZ, new Color(1, 1, 1), 0.55)
  const material = new MeshLambertMaterial({ color, vertexColors: true, side: DoubleSide })
  return {
    model: new Mesh(quads.geometry() ?? undefined, material),
    move: (x: number, z: number, dx: number, dz: number) => slidePast(walls, x, z, dx, dz),
    surface: (from: Spot, way: Spot, reach: number) => firstSurface(walls, high, from, way, reach),
  }
}
