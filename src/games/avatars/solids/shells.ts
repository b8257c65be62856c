// Smooth bodies that follow a few rings, and pieces of cloth that lie on them.
import { type BufferGeometry, CylinderGeometry, PlaneGeometry, Vector3 } from 'three'
import { painted } from './solids.ts'

/**
 * One ring of a body: its height, half width, half depth (like the width if left out), and how far forward its middle
 * is.
 */
type Ring = readonly [y: number, wide: number, deep?: number, forward?: number]
/** Sorted from the lowest to the highest. */
export type Rings = readonly Ring[]

/** Converts rings whose sizes are given as shares of a length and a width. */
export const scaled = (rings: Rings, length: number, width: number): Rings =>
  rings.map(([y, wide, deep = wide, forward = 0]) => [y * length, wide * width, deep * width, forward * width])

const NO_RING: Ring = [0, 0]
const THINNEST = 0.001

/** Returns the width, depth and position of a body at any height, on a smooth curve through its rings. */
function cutAt(rings: Rings, y: number) {
  const ring = (at: number) => rings[Math.min(rings.length - 1, Math.max(0, at))] ?? NO_RING
  let at = 0
  while (at < rings.length - 2 && ring(at + 1)[0] <= y) at++
  const before = ring(at - 1)
  const a = ring(at)
  const b = ring(at + 1)
  const after = ring(at + 2)
  const high = b[0] - a[0]
  const t = Math.min(1, Math.max(0, (y - a[0]) / high))
  const curve = (v0: number, v1: number, v2: number, v3: number) => {
    const leaving = ((v2 - v0) / (b[0] - before[0] || 1)) * high
    const arriving = ((v3 - v1) / (after[0] - a[0] || 1)) * high
    return (
      v1 * (2 * t ** 3 - 3 * t ** 2 + 1) +
      leaving * (t ** 3 - 2 * t ** 2 + t) +
      v2 * (3 * t ** 2 - 2 * t ** 3) +
      arriving * (t ** 3 - t ** 2)
    )
  }
  const deep = (one: Ring) => one[2] ?? one[1]
  const forward = (one: Ring) => one[3] ?? 0
  return {
    wide: Math.max(THINNEST, curve(before[1], a[1], b[1], after[1])),
    deep: Math.max(THINNEST, curve(deep(before), deep(a), deep(b), deep(after))),
    forward: curve(forward(before), forward(a), forward(b), forward(after)),
  }
}

/** Moves every point of a geometry. */
export function bend<Solid extends BufferGeometry>(solid: Solid, move: (point: Vector3) => void): Solid {
  const position = solid.getAttribute('position')
  const point = new Vector3()
  for (let at = 0; at < position.count; at++) {
    move(point.fromBufferAttribute(position, at))
    position.setXYZ(at, point.x, point.y, point.z)
  }
  solid.computeVertexNormals()
  return solid
}

/** Gives both ends of a closed surface the same light, so that no seam shows where its last column meets the first. */
export function mendSeam(solid: BufferGeometry, columns: number, rows: number): void {
  const normal = solid.getAttribute('normal')
  const sum = new Vector3()
  const other = new Vector3()
  for (let row = 0; row <= rows; row++) {
    const first = row * (columns + 1)
    const last = first + columns
    sum.fromBufferAttribute(normal, first).add(other.fromBufferAttribute(normal, last)).normalize()
    for (const at of [first, last]) normal.setXYZ(at, sum.x, sum.y, sum.z)
  }
}

interface ShellOptions {
  /** Builds only the part of the body between these two heights. */
  from?: number
  to?: number
  /** Multiplies the width and the depth of the rings. Above 1, the shell covers a body that has the same rings. */
  grow?: number
  rows?: number
  /** How bright the shell is at its lower and its upper end. An end in the shade is darker. */
  tones?: readonly [low: number, high: number]
}

const SIDES = 18

/** Builds a body that follows the rings. */
export function shell(colour: string, rings: Rings, options: ShellOptions = {}): BufferGeometry {
  const { from = rings[0]?.[0] ?? 0, to = rings.at(-1)?.[0] ?? 0, grow = 1, rows = 8, tones } = options
  let cut = { y: Number.NaN, wide: 0, deep: 0, forward: 0 }
  const solid = bend(new CylinderGeometry(1, 1, 1, SIDES, rows), (point) => {
    const y = from + (to - from) * (point.y + 0.5)
    // All points of a row have the same height, so calculate the body's width there only once.
    if (y !== cut.y) cut = { y, ...cutAt(rings, y) }
    const { wide, deep, forward } = cut
    point.set(point.x * wide * grow, y, point.z * deep * grow + forward)
  })
  mendSeam(solid, SIDES, rows)
  painted(solid, colour)
  if (!tones) return solid
  const position = solid.getAttribute('position')
  const color = solid.getAttribute('color')
  for (let at = 0; at < color.count; at++) {
    const tone = tones[0] + ((tones[1] - tones[0]) * (position.getY(at) - from)) / (to - from)
    color.setXYZ(at, color.getX(at) * tone, color.getY(at) * tone, color.getZ(at) * tone)
  }
  return solid
}

/** How far the front of a body stands out at a place. */
export function frontOf(rings: Rings, x: number, y: number): number {
  const { wide, deep, forward } = cutAt(rings, y)
  return deep * Math.sqrt(Math.max(0, 1 - (x / wide) ** 2)) + forward
}

type Span = readonly [from: number, to: number]

/** A piece of cloth on the front of a body, or on its back. `out` is how far the cloth stands off the body. */
export function patch(
  colour: string,
  rings: Rings,
  [x0, x1]: Span,
  [y0, y1]: Span,
  { out = 0.004, back = false } = {},
): BufferGeometry {
  const solid = bend(new PlaneGeometry(1, 1, 4, 10), (point) => {
    const x = x0 + (x1 - x0) * (point.x + 0.5)
    const y = y0 + (y1 - y0) * (point.y + 0.5)
    const { forward } = cutAt(rings, y)
    point.set(x, y, frontOf(rings, x, y) + out - (back ? 2 * forward : 0))
  })
  return painted(back ? solid.rotateY(Math.PI) : solid, colour)
}
