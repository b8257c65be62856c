import { counted } from '#common/texts/numbers.ts'
import { type Colour, type Key, keyOf } from '../canvas/cells.ts'
import { type Changes, type Easel, WAITING_MOST } from '../canvas/easel.ts'

const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const

/**
 * Fills the area of one colour around a cell, or the blank area around it. If the area is too large, fills nothing and
 * returns a sentence that says so.
 */
export function flood(easel: Easel, x: number, y: number, colour: Colour): string | null {
  const target = easel.colourAt(x, y)
  if (!easel.isInside(x, y) || target === colour) return null
  const room = easel.room()
  const patch: [number, number][] = [[x, y]]
  const seen = new Set<Key>([keyOf(x, y)])
  for (const [px, py] of patch) {
    for (const [dx, dy] of SIDES) {
      const nx = px + dx
      const ny = py + dy
      const key = keyOf(nx, ny)
      if (seen.has(key) || !easel.isInside(nx, ny) || easel.colourAt(nx, ny) !== target) continue
      seen.add(key)
      patch.push([nx, ny])
    }
    if (patch.length > room) {
      const waits = room < WAITING_MOST ? ' (with what already waits)' : ''
      return `That patch is bigger than ${counted(room, 'pixel')}${waits}. Draw a border around the part you want filled, then fill it.`
    }
  }
  const changes: Changes = new Map()
  for (const [px, py] of patch) easel.put(changes, px, py, colour)
  easel.commit(changes)
  return null
}
