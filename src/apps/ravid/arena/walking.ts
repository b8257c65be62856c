// Where people can walk in the arena: on the floor, through the gate, and on the stands.
import { slide } from '../slide.ts'
import { ARENA_FLOOR, ARENA_FLOOR_RADIUS, ARENA_GATE_WIDTH, STANDS_INNER_RADIUS, STANDS_OUTER_RADIUS } from './floor.ts'

const ARENA_MARGIN = 0.4
/** How far people can walk out through the gate, and after what distance they have left the arena. */
const GATE_REACH = 6
const LEFT = 2.5

interface Spot {
  x: number
  z: number
}

export function arenaBlocked(x: number, z: number, gateOpen = true): boolean {
  const far = Math.hypot(x, z)
  const inGate = gateOpen && z > 0 && Math.abs(x) < ARENA_GATE_WIDTH / 2 - ARENA_MARGIN
  if (far > (inGate ? ARENA_FLOOR_RADIUS + GATE_REACH : ARENA_FLOOR_RADIUS - ARENA_MARGIN)) return true
  return (
    ARENA_FLOOR.boxes.some(
      ({ x0, z0, x1, z1 }) =>
        x > x0 - ARENA_MARGIN && x < x1 + ARENA_MARGIN && z > z0 - ARENA_MARGIN && z < z1 + ARENA_MARGIN,
    ) || ARENA_FLOOR.posts.some((post) => Math.hypot(x - post.x, z - post.z) < post.r + ARENA_MARGIN)
  )
}

export const arenaSlide = (x: number, z: number, dx: number, dz: number, gateOpen = true): Spot =>
  slide((x, z) => arenaBlocked(x, z, gateOpen), { x, z }, [dx, dz], 0.3)

export const outThroughGate = (x: number, z: number): boolean =>
  z > 0 && Math.abs(x) < ARENA_GATE_WIDTH / 2 && Math.hypot(x, z) > ARENA_FLOOR_RADIUS + LEFT

/** Moves a point towards the middle or away from it, so that its distance from the middle is within the limits. */
function atDistance(x: number, z: number, least: number, most: number): Spot {
  const far = Math.hypot(x, z) || 1
  const factor = Math.min(most, Math.max(least, far)) / far
  return { x: x * factor, z: z * factor }
}

export const standsMove = (x: number, z: number, dx: number, dz: number): Spot =>
  atDistance(x + dx, z + dz, STANDS_INNER_RADIUS + ARENA_MARGIN, STANDS_OUTER_RADIUS - ARENA_MARGIN)

/** Returns the place on the stands that is nearest to a place on the floor. Players who are out watch from there. */
export const standsPlace = (x: number, z: number): Spot =>
  atDistance(x, z, STANDS_INNER_RADIUS + 0.5, STANDS_INNER_RADIUS + 0.5)

/** The nearest place on the floor where people can stand; the middle if there is none nearby. */
export function freeSpotNear(x: number, z: number): Spot {
  for (let far = 0; far < 12; far += 0.5)
    for (let turn = 0; turn < (far ? 16 : 1); turn++) {
      const angle = (turn / 16) * Math.PI * 2
      const spot = { x: x + far * Math.cos(angle), z: z + far * Math.sin(angle) }
      if (!arenaBlocked(spot.x, spot.z, false)) return spot
    }
  return { x: 0, z: 0 }
}
