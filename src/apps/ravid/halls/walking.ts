// Rules for moving in a hall: where players can walk, which door or frame they face, and where a shot ends.
import { slide } from '../slide.ts'
import type { HallPlace, HallSlot, InsideHall } from './hall.ts'

export const HALL_WIDTH = 12
export const HALL_HEIGHT = 4.6
export const DOOR_WIDTH = 2
export const DOOR_HEIGHT = 2.8
export const END_DOOR_WIDTH = 2.6
/**
 * People who enter a hall with an upright phone see the doors and frames that are farther away than this. Nearer ones
 * are at the edge of the view, or outside it.
 */
const SEEN_FROM = 24
/** How far people can walk into a doorway. */
export const PASSAGE_DEPTH = 1.6

const WALL = HALL_WIDTH / 2
const WALK_MARGIN = 0.35
const FACING_REACH = 3.4
/**
 * The cosine of about 52 degrees. Players face what is no further than that to the left or right of where they look.
 */
const FACING_COSINE = 0.62

/** Whether something is in the way at this point. */
export function hallBlocked({ length, ahead, slots }: InsideHall, x: number, z: number): boolean {
  const end = length / 2
  if (Math.abs(x) <= WALL - WALK_MARGIN && Math.abs(z) <= end - WALK_MARGIN) return false
  // The hall and its passages overlap a little, so that players can walk from one into the other.
  const overlap = WALK_MARGIN + 0.01
  const inPassage = (out: number) => out > -overlap && out <= PASSAGE_DEPTH
  if (
    Math.abs(x) <= END_DOOR_WIDTH / 2 - WALK_MARGIN &&
    (inPassage(z - end) || (ahead !== null && inPassage(-z - end)))
  )
    return false
  const isAt = (slot: HallSlot) => slot.to && Math.abs(z - slot.z) <= DOOR_WIDTH / 2 - WALK_MARGIN
  return !slots.some((slot) => isAt(slot) && inPassage(slot.side * x - WALL))
}

/** Returns where a step ends. Players slide along walls. */
export const hallSlide = (hall: InsideHall, x: number, z: number, dx: number, dz: number): { x: number; z: number } =>
  slide((x, z) => hallBlocked(hall, x, z), { x, z }, [dx, dz], 0.25)

interface Vector {
  x: number
  y: number
  z: number
}

/** Returns where a shot hits the hall. Doorways in the long walls count as closed. */
export function hallRayHit(
  { length }: InsideHall,
  origin: Vector,
  direction: Vector,
  max = 160,
): { t: number; n: Vector } | null {
  const end = length / 2 + PASSAGE_DEPTH
  let best: { t: number; n: Vector } | null = null
  for (const [axis, low, high] of [
    ['x', -WALL, WALL],
    ['y', 0, HALL_HEIGHT],
    ['z', -end, end],
  ] as const) {
    const speed = direction[axis]
    if (Math.abs(speed) <= 1e-9) continue
    const t = Math.max(0, ((speed > 0 ? high : low) - origin[axis]) / speed)
    if (t < (best?.t ?? max)) best = { t, n: { x: 0, y: 0, z: 0, [axis]: -Math.sign(speed) } }
  }
  return best
}

/** What a player can face in a hall: an entry, the way back, or the door that opens the app. */
export type HallTarget =
  | { slot: HallSlot; back?: undefined; app?: undefined }
  | { back: true; slot?: undefined; app?: undefined }
  | { app: true; slot?: undefined; back?: undefined }

/** How far into a doorway people have to be to count as having gone through. */
const THROUGH = 0.55 * PASSAGE_DEPTH

export function hallDoorwayAt({ length, ahead, slots }: InsideHall, x: number, z: number): HallTarget | null {
  const end = length / 2 + THROUGH
  if (z > end) return { back: true }
  if (ahead !== null && z < -end) return { app: true }
  const slot = slots.find((one) => one.to && one.side * x > WALL + THROUGH && Math.abs(z - one.z) <= DOOR_WIDTH / 2)
  return slot ? { slot } : null
}

/** Returns the nearest thing that the player faces; null if they face nothing near by. */
export function hallFacing({ length, ahead, slots }: InsideHall, x: number, z: number, yaw: number): HallTarget | null {
  let found: HallTarget | null = null
  let nearest = FACING_REACH
  const look = (target: HallTarget, tx: number, tz: number) => {
    const dx = tx - x
    const dz = tz - z
    const far = Math.hypot(dx, dz)
    if (far < 0.01 || far > nearest || (found && far === nearest)) return
    if ((-Math.sin(yaw) * dx - Math.cos(yaw) * dz) / far < FACING_COSINE) return
    nearest = far
    found = target
  }
  for (const slot of slots) look({ slot }, slot.side * WALL, slot.z)
  look({ back: true }, 0, length / 2)
  if (ahead !== null) look({ app: true }, 0, -length / 2)
  return found
}

/**
 * Returns where players enter a hall. If they come back, this is in front of the door that they went through before.
 */
export function hallSpawn(
  { length, slots }: InsideHall,
  cameFrom: HallPlace | null,
): { x: number; z: number; yaw: number } {
  const door = slots.find(({ to }) => to && to.at === cameFrom?.at && to.page === cameFrom.page)
  if (door) return { x: door.side * (WALL - 1.6), z: door.z, yaw: (door.side * Math.PI) / 2 }
  const z = length / 2 - 2
  const [first] = slots
  // In a long hall, people see doors or frames when they enter. In a short one, an upright phone would show little but
  // the wall at the end, so they are turned towards the first door or frame.
  const isLong = slots.some((slot) => z - slot.z > SEEN_FROM)
  return { x: 0, z, yaw: first && !isLong ? Math.atan2(-first.side * WALL, z - first.z) : 0 }
}
