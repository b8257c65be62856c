// Finds what is in the way of people, shots and lines of sight in the galleries.
import { slidePast, type Wall } from '#games/world3d/walls.ts'
import {
  type Edge,
  HALLS_CELL,
  HALLS_PILLAR,
  HALLS_WALL_HEIGHT,
  HALLS_WALL_THICKNESS,
  hasPillar,
  hasWall,
} from './layout.ts'

const HALF_WALL = HALLS_WALL_THICKNESS / 2

/** Walls and pillars at the cells from (x0, z0) to (x1, z1), both included. */
export function obstaclesIn(seed: number, x0: number, z0: number, x1: number, z1: number): Wall[] {
  const found: Wall[] = []
  const add = (x: number, z: number, alongX: number, alongZ: number, half: number) =>
    found.push([x - half, z - half, x + alongX + half, z + alongZ + half])
  for (let z = z0; z <= z1 + 1; z++)
    for (let x = x0; x <= x1 + 1; x++) {
      const wx = HALLS_CELL * x
      const wz = HALLS_CELL * z
      if (z <= z1 && hasWall(seed, 'v', x, z)) add(wx, wz, 0, HALLS_CELL, HALF_WALL)
      if (x <= x1 && hasWall(seed, 'h', x, z)) add(wx, wz, HALLS_CELL, 0, HALF_WALL)
      if (hasPillar(seed, x, z)) add(wx, wz, 0, 0, HALLS_PILLAR)
    }
  return found
}

const BODY_RADIUS = 0.3

/** Returns where a step ends. Somebody who meets a wall or a pillar slides along it. */
export function hallsMove(
  seed: number,
  x: number,
  z: number,
  dx: number,
  dz: number,
  radius = BODY_RADIUS,
): { x: number; z: number } {
  const reach = radius + HALLS_PILLAR
  const cell = (at: number) => Math.floor(at / HALLS_CELL)
  const obstacles = obstaclesIn(
    seed,
    cell(Math.min(x, x + dx) - reach),
    cell(Math.min(z, z + dz) - reach),
    cell(Math.max(x, x + dx) + reach),
    cell(Math.max(z, z + dz) + reach),
  )
  return slidePast(obstacles, x, z, dx, dz, radius)
}

interface Vector {
  x: number
  y: number
  z: number
}

interface RayHit {
  /** The distance to the hit, in multiples of the ray's direction vector. */
  t: number
  /** The direction that the surface faces. */
  n: Vector
}

const LEVEL = 0.000001
const CROSSINGS_MAX = 400

/** The first wall, pillar, floor or ceiling that a ray meets; null if there is none within the limit. */
export function castRay(seed: number, origin: Vector, direction: Vector, limit = 100): RayHit | null {
  const ground = floorOrCeiling(origin, direction, limit)
  const best = ground?.t ?? limit
  const alongX = lineCrossings(origin.x, direction.x)
  const alongZ = lineCrossings(origin.z, direction.z)
  for (let crossing = 0; crossing < CROSSINGS_MAX; crossing++) {
    const overX = alongX.next <= alongZ.next
    const [line, other] = overX ? [alongX, alongZ] : [alongZ, alongX]
    if (!(line.next < best)) return ground
    const column = line.step > 0 ? line.cell + 1 : line.cell
    const aside = overX ? origin.z + direction.z * line.next : origin.x + direction.x * line.next
    const half = depthAt(seed, overX ? 'v' : 'h', column, other.cell, aside)
    if (half !== null)
      return {
        t: Math.max(0, line.next - half / Math.max(LEVEL, line.speed)),
        n: overX ? { x: -line.step, y: 0, z: 0 } : { x: 0, y: 0, z: -line.step },
      }
    line.cell += line.step
    line.next += line.apart
  }
  return ground
}

/** Returns half the thickness of the wall or pillar that the ray meets at a grid line; null if nothing stands there. */
function depthAt(seed: number, edge: Edge, column: number, cell: number, aside: number): number | null {
  const alongX = edge === 'v'
  if (alongX ? hasWall(seed, edge, column, cell) : hasWall(seed, edge, cell, column)) return HALF_WALL
  const corner = Math.round(aside / HALLS_CELL)
  if (Math.abs(aside - corner * HALLS_CELL) > HALLS_PILLAR) return null
  return (alongX ? hasPillar(seed, column, corner) : hasPillar(seed, corner, column)) ? HALLS_PILLAR : null
}

function floorOrCeiling(origin: Vector, { y }: Vector, limit: number): RayHit | null {
  if (Math.abs(y) <= LEVEL) return null
  const t = ((y < 0 ? 0 : HALLS_WALL_HEIGHT) - origin.y) / y
  return t < limit ? { t, n: { x: 0, y: y < 0 ? 1 : -1, z: 0 } } : null
}

/** Finds where a ray first crosses a grid line along one axis, and the distance from each line to the next. */
function lineCrossings(from: number, direction: number) {
  const speed = Math.abs(direction)
  const step = direction > 0 ? 1 : -1
  const cell = Math.floor(from / HALLS_CELL)
  const moves = speed > 1e-9
  const first = HALLS_CELL * (step > 0 ? cell + 1 : cell)
  return {
    cell,
    step,
    speed,
    apart: moves ? HALLS_CELL / speed : Number.POSITIVE_INFINITY,
    next: moves ? (first - from) / direction : Number.POSITIVE_INFINITY,
  }
}

/** How far a ray gets; infinity if nothing stops it within the limit. */
export const rayBlockDistance = (seed: number, origin: Vector, direction: Vector, limit = 100): number =>
  castRay(seed, origin, direction, limit)?.t ?? Number.POSITIVE_INFINITY
