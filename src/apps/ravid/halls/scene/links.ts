import { BufferGeometry, Color, Float32BufferAttribute, LineBasicMaterial, LineSegments } from 'three'
import type { Track } from '#games/world3d/track.ts'
import type { HallSlot, InsideHall } from '../hall.ts'
import { DOOR_HEIGHT, HALL_HEIGHT, HALL_WIDTH } from '../walking.ts'

const PARTS = 16
const TOP = HALL_HEIGHT - 0.35
const WALL = HALL_WIDTH / 2 - 0.1

/** The height at which an arc begins: just above a door, or above a thing's card. */
const startOf = ({ to }: HallSlot): number => (to ? DOOR_HEIGHT + 0.1 : 2.375)

/** Draws arcs below the ceiling between entries that are connected on the network. Returns null if there are none. */
export function linkArcs({ slots, links }: InsideHall, hue: number, track: Track): LineSegments | null {
  const spots: number[] = []
  for (const { a, b } of links) {
    const one = slots[a]
    const other = slots[b]
    if (!one || !other) continue
    const at = (part: number) => {
      const rest = 1 - part
      const y = rest * rest * startOf(one) + 2 * rest * part * TOP + part * part * startOf(other)
      return [WALL * (one.side * rest + other.side * part), y, one.z * rest + other.z * part]
    }
    for (let part = 0; part < PARTS; part++) spots.push(...at(part / PARTS), ...at((part + 1) / PARTS))
  }
  if (!spots.length) return null
  const geometry = track(new BufferGeometry())
  geometry.setAttribute('position', new Float32BufferAttribute(spots, 3))
  const color = new Color().setHSL(hue / 360, 0.9, 0.7)
  return new LineSegments(geometry, track(new LineBasicMaterial({ color, transparent: true, opacity: 0.85 })))
}
