// Finds what a shot hits in the arena.
import { type RayHit, throughBox, type Vector } from '../layout/rays.ts'
import {
  ARENA_FLOOR,
  ARENA_FLOOR_RADIUS,
  ARENA_GATE_WIDTH,
  ARENA_STANDS_TOP,
  ARENA_WALL_HEIGHT,
  type ArenaPost,
  STANDS_OUTER_RADIUS,
} from './floor.ts'

/**
 * Finds where a ray enters (`first`) and leaves (`last`) an upright cylinder; returns null if it misses. `t` is
 * negative for a point behind the ray's start.
 */
function roundHits({ x, z, r }: Omit<ArenaPost, 'h'>, origin: Vector, dir: Vector) {
  const ox = origin.x - x
  const oz = origin.z - z
  const a = dir.x * dir.x + dir.z * dir.z
  const b = ox * dir.x + oz * dir.z
  const c = ox * ox + oz * oz - r * r
  const root = b * b - a * c
  if (a < 1e-18 || root < 0) return null
  const hit = (t: number) => {
    const hx = ox + t * dir.x
    const hz = oz + t * dir.z
    return { t, x: x + hx, y: origin.y + t * dir.y, z: z + hz, nx: hx / r, nz: hz / r }
  }
  return { isInside: c < 0, first: hit((-b - Math.sqrt(root)) / a), last: hit((-b + Math.sqrt(root)) / a) }
}

const UP = { x: 0, y: 1, z: 0 }

function levelHits(origin: Vector, dir: Vector): RayHit[] {
  if (dir.y >= -1e-6) return []
  const down = (y: number) => {
    const t = (y - origin.y) / dir.y
    return { t, far: Math.hypot(origin.x + t * dir.x, origin.z + t * dir.z) }
  }
  const floor = down(0)
  const stands = down(ARENA_WALL_HEIGHT)
  const isOnStands =
    origin.y > ARENA_WALL_HEIGHT && stands.far >= ARENA_FLOOR_RADIUS && stands.far <= STANDS_OUTER_RADIUS
  return [
    ...(floor.far <= ARENA_FLOOR_RADIUS ? [{ t: floor.t, n: UP }] : []),
    ...(isOnStands ? [{ t: stands.t, n: UP }] : []),
  ]
}

/** Finds where a shot hits the round wall. A shot from inside the arena can also hit the stands above the wall. */
function wallHit(origin: Vector, dir: Vector): RayHit[] {
  const round = roundHits({ x: 0, z: 0, r: ARENA_FLOOR_RADIUS }, origin, dir)
  if (!round) return []
  const { t, x, y, z, nx, nz } = round.isInside ? round.last : round.first
  const inGate = z > 0 && Math.abs(x) < ARENA_GATE_WIDTH / 2 && y < ARENA_WALL_HEIGHT
  if (inGate || t <= 0 || y < 0 || y > (round.isInside ? ARENA_STANDS_TOP : ARENA_WALL_HEIGHT)) return []
  const way = round.isInside ? -1 : 1
  return [{ t, n: { x: way * nx, y: 0, z: way * nz } }]
}

function postHit(post: ArenaPost, origin: Vector, dir: Vector): RayHit[] {
  const round = roundHits(post, origin, dir)
  if (!round || round.isInside) return []
  const { t, y, nx, nz } = round.first
  return t > 0 && y >= 0 && y <= post.h ? [{ t, n: { x: nx, y: 0, z: nz } }] : []
}

/**
 * The first surface that a ray meets: the sand, a wall, the stands, a crate or a post; null if it meets none within
 * `max`.
 */
export function arenaRayHit(origin: Vector, dir: Vector, max = 200): RayHit | null {
  const boxes = ARENA_FLOOR.boxes.flatMap(({ x0, z0, x1, z1, h }): RayHit[] => {
    const hit = throughBox([x0, 0, z0, x1, h, z1], origin, dir)
    return hit ? [{ t: hit.enter, n: { x: 0, y: 0, z: 0, [hit.axis]: -Math.sign(dir[hit.axis]) } }] : []
  })
  const all = [
    ...levelHits(origin, dir),
    ...wallHit(origin, dir),
    // A box doesn't stop a ray that starts inside it.
    ...boxes.filter(({ t }) => t > 0),
    ...ARENA_FLOOR.posts.flatMap((post) => postHit(post, origin, dir)),
  ]
  return all.reduce<RayHit | null>((best, hit) => (hit.t >= 0 && hit.t < (best?.t ?? max) ? hit : best), null)
}

export const arenaRayDistance = (origin: Vector, dir: Vector, max = 200): number =>
  arenaRayHit(origin, dir, max)?.t ?? Number.POSITIVE_INFINITY
