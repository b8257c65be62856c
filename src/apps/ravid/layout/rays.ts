// Finds what a shot or a line of sight hits in the city, and what somebody points at.
import type { OasisArena, OasisGate, OasisLayout } from './layout.ts'
import type { OasisTarget } from './walking.ts'

export interface Vector {
  x: number
  y: number
  z: number
}

export interface RayHit {
  /** The distance to the hit, if the ray's direction has the length 1. */
  t: number
  /** The direction that the surface faces. */
  n: Vector
}

const LEVEL = 1e-6
const REACH = 160

type Box = readonly [x0: number, y0: number, z0: number, x1: number, y1: number, z1: number]

/**
 * Finds where a ray enters a box, and through which side; returns null if it misses. If the ray starts inside the box,
 * `enter` is negative.
 */
export function throughBox([x0, y0, z0, x1, y1, z1]: Box, origin: Vector, dir: Vector) {
  let enter = Number.NEGATIVE_INFINITY
  let leave = Number.POSITIVE_INFINITY
  let axis = 'x' as keyof Vector
  for (const [along, low, high] of [
    ['x', x0, x1],
    ['y', y0, y1],
    ['z', z0, z1],
  ] as const) {
    const speed = dir[along] || 1e-9
    const a = (low - origin[along]) / speed
    const b = (high - origin[along]) / speed
    if (Math.min(a, b) > enter) {
      enter = Math.min(a, b)
      axis = along
    }
    leave = Math.min(leave, Math.max(a, b))
  }
  return enter < leave && leave > 0 ? { enter, axis } : null
}

const onGround = (cx: number, cz: number, w: number, d: number, y1: number, y0 = 0): Box => [
  ...([cx - w / 2, y0, cz - d / 2] as const),
  ...([cx + w / 2, y1, cz + d / 2] as const),
]

/** A gate's two posts and the beam on them. */
function gateBoxes({ x, z, nx, nz }: OasisGate): Box[] {
  const ax = Math.abs(nz)
  const az = Math.abs(nx)
  const post = (side: number) => onGround(x + 4.9 * side * ax, z + 4.9 * side * az, 1.8, 1.8, 10.8)
  return [post(1), post(-1), onGround(x, z, ax ? 11.6 : 1.8, ax ? 1.8 : 11.6, 10.8, 9)]
}

/** Where a ray hits the arena from outside: its wall, or its top. */
function rayHitsArena({ x, z, r, h }: OasisArena, origin: Vector, dir: Vector): RayHit | null {
  const ox = origin.x - x
  const oz = origin.z - z
  const isInside = ox * ox + oz * oz < r * r
  const a = dir.x * dir.x + dir.z * dir.z
  const b = ox * dir.x + oz * dir.z
  const c = ox * ox + oz * oz - r * r
  const root = b * b - a * c
  if (!isInside && a > 0 && root >= 0) {
    const t = (-b - Math.sqrt(root)) / a
    const y = origin.y + t * dir.y
    if (t > 0 && y >= 0 && y <= h) return { t, n: { x: (ox + t * dir.x) / r, y: 0, z: (oz + t * dir.z) / r } }
  }
  if (dir.y >= -LEVEL || origin.y <= h) return null
  const t = (h - origin.y) / dir.y
  return Math.hypot(ox + t * dir.x, oz + t * dir.z) <= r ? { t, n: { x: 0, y: 1, z: 0 } } : null
}

/** The first surface that a ray meets: a house, a gate, the arena or the ground. */
export function castOasisRay(layout: OasisLayout, origin: Vector, dir: Vector, max = REACH): RayHit | null {
  let best: RayHit | null = null
  const take = (hit: RayHit | null) => {
    if (hit && hit.t > 0 && hit.t < (best?.t ?? max)) best = hit
  }
  const box = (one: Box) => {
    const hit = throughBox(one, origin, dir)
    if (hit) take({ t: hit.enter, n: { x: 0, y: 0, z: 0, [hit.axis]: -Math.sign(dir[hit.axis]) } })
  }
  for (const { lot, cx, cz, w, d, h } of layout.buildings) if (!lot) box(onGround(cx, cz, w, d, h))
  for (const gate of layout.gates) for (const part of gateBoxes(gate)) box(part)
  take(rayHitsArena(layout.arena, origin, dir))
  if (dir.y < -LEVEL && origin.y > 0) take({ t: -origin.y / dir.y, n: { x: 0, y: 1, z: 0 } })
  return best
}

/** How far a ray gets; infinity if nothing stops it before `max`. */
export const oasisRayDistance = (layout: OasisLayout, origin: Vector, dir: Vector, max = REACH): number =>
  castOasisRay(layout, origin, dir, max)?.t ?? Number.POSITIVE_INFINITY

/** Returns the house, gate or arena that somebody points at. The ground is ignored. */
export function pickOasisTarget(
  { buildings, gates, arena }: OasisLayout,
  origin: Vector,
  dir: Vector,
  max = REACH,
): OasisTarget | null {
  let found: OasisTarget | null = null
  let best = max
  const take = (target: OasisTarget, t: number | undefined) => {
    if (t === undefined || t >= best) return
    found = target
    best = t
  }
  const enters = (box: Box) => {
    const hit = throughBox(box, origin, dir)
    return hit ? Math.max(0, hit.enter) : undefined
  }
  take({ arena }, rayHitsArena(arena, origin, dir)?.t)
  for (const building of buildings) {
    const { lot, cx, cz, w, d, h } = building
    take({ building }, enters(lot ? onGround(cx, cz, 6, 6, 4.2) : onGround(cx, cz, w, d, h)))
  }
  for (const gate of gates)
    take({ gate }, enters(onGround(gate.x, gate.z, gate.nz ? 11.6 : 1.8, gate.nz ? 1.8 : 11.6, 10.8)))
  return found
}
