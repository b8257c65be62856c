// Calculates whom a blow or a shot hits, where a thrown thing flies, and from where a sound comes.
import type { FightTarget } from '../people/person-view.ts'
import type { FightWorld, Spot } from './world.ts'

/** Half the width of a person. */
export const HIT_RADIUS = 0.38
const STEP = 1 / 60
const GROUND = 0.05
/** The cosine of half the angle that a blow covers. People nearer than `CLOSE` are hit on every side. */
const BLOW_COSINE = Math.cos(0.9)
const CLOSE = 0.6
const STOREY = 1.6

type Standing = Pick<FightTarget, 'x' | 'y' | 'z' | 'tall'>

export const flatDistance = (a: { x: number; z: number }, b: { x: number; z: number }): number =>
  Math.hypot(a.x - b.x, a.z - b.z)

/**
 * Returns how far away a ray hits a person, or null if it doesn't hit them between 0.2 and `max`. A near miss counts,
 * too: up to `slack` for each unit of distance, but no more than 0.6 to the side.
 */
export function rayHitsTarget(from: Spot, dir: Spot, target: Standing, max: number, slack: number): number | null {
  const h = dir.x ** 2 + dir.z ** 2
  if (h < 0.000001) return null
  const d = ((target.x - from.x) * dir.x + (target.z - from.z) * dir.z) / h
  if (d < 0.2 || d > max) return null
  const off = Math.hypot(from.x + dir.x * d - target.x, from.z + dir.z * d - target.z)
  if (off > HIT_RADIUS + Math.min(0.6, slack * d)) return null
  const y = from.y + dir.y * d
  return y >= target.y - 0.1 - slack * d && y <= target.y + target.tall + 0.12 + slack * d ? d : null
}

/** Returns the people that a blow hits, the nearest first. */
export function inReach<Target extends Standing>(
  me: Spot & { yaw: number },
  targets: readonly Target[],
  reach: number,
  most: number,
): Target[] {
  const touched = (target: Target) => {
    const away = flatDistance(target, me)
    if (away > reach + HIT_RADIUS || Math.abs(target.y - me.y) >= STOREY) return false
    const ahead = -(target.x - me.x) * Math.sin(me.yaw) - (target.z - me.z) * Math.cos(me.yaw)
    return away < CLOSE || ahead / away > BLOW_COSINE
  }
  return targets
    .filter(touched)
    .sort((a, b) => flatDistance(a, me) - flatDistance(b, me))
    .slice(0, most)
}

/**
 * Returns the places that a thrown thing passes, sixty for each second, until it hits a wall or the ground, or its time
 * is over.
 */
export function chargePath(
  start: Spot,
  velocity: Spot,
  fall: number,
  seconds: number,
  blocked: FightWorld['blocked'],
): Spot[] {
  const points = [start]
  let { x, y, z } = start
  let up = velocity.y
  for (let time = 0; time < seconds; time += STEP) {
    up -= fall * STEP
    const speed = Math.hypot(velocity.x, up, velocity.z) || 1
    const way = { x: velocity.x / speed, y: up / speed, z: velocity.z / speed }
    const length = speed * STEP
    const free = blocked({ x, y, z }, way, length)
    if (free < length) {
      const part = Math.max(0, free - 0.05)
      points.push({ x: x + way.x * part, y: y + way.y * part, z: z + way.z * part })
      return points
    }
    x += velocity.x * STEP
    y += up * STEP
    z += velocity.z * STEP
    points.push({ x, y: Math.max(GROUND, y), z })
    if (y <= GROUND) return points
  }
  return points
}

/** Which way something lies as the player sees it: 0 ahead, 90 to the right, -90 to the left. */
export function bearingOf(me: Spot & { yaw: number }, { x, z }: { x: number; z: number }): number {
  const sin = Math.sin(me.yaw)
  const cos = Math.cos(me.yaw)
  const dx = x - me.x
  const dz = z - me.z
  return Math.round((Math.atan2(dx * cos - dz * sin, -dx * sin - dz * cos) * 180) / Math.PI)
}

/** Returns how loud the player hears something, and from which side; null if they can't hear it. */
export function heardFrom(
  me: Spot & { yaw: number },
  place: { x: number; z: number },
  volume: number,
  range: number,
): { volume: number; pan: number } | null {
  const away = flatDistance(place, me)
  const heard = volume * Math.max(0, 1 - away / range) ** 1.4
  if (heard <= 0.02) return null
  const side = Math.cos(me.yaw) * (place.x - me.x) - Math.sin(me.yaw) * (place.z - me.z)
  return { volume: heard, pan: away > 0.5 ? Math.min(0.9, Math.max(-0.9, side / Math.max(4, away))) : 0 }
}
