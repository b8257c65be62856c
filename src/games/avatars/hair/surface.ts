// Builds the surfaces that hair is made of, and finds points on the skull.
import { BufferGeometry, Color, type ColorRepresentation, Float32BufferAttribute, Vector3 } from 'three'
import { HEAD_MIDDLE } from '../body/head.ts'
import { mendSeam } from '../solids/shells.ts'

export const vec = (x: number, y: number, z: number): Vector3 => new Vector3(x, y, z)
export const smooth = (t: number): number => t * t * (3 - 2 * t)
export const clamp = (value: number): number => Math.min(1, Math.max(0, value))

/**
 * Returns a point on the head. `theta` is the angle from the crown (0) to the underside of the head (π), and `phi` the
 * angle from the front towards the left. `out` is the height above the skull, in radii of the head.
 */
export type OnHead = (theta: number, phi: number, out: number) => Vector3
export const headPoint =
  (r: number): OnHead =>
  (theta, phi, out) => {
    const far = r * (1 + out)
    const level = Math.sin(theta) * far
    return vec(Math.sin(phi) * level, HEAD_MIDDLE * r + Math.cos(theta) * 1.1 * far, Math.cos(phi) * level * 1.02)
  }

type Texture = readonly [u: number, v: number]
interface Vertex {
  at: Vector3
  texture: Texture
  /** How bright the hair is at this point; 1 by default. */
  tone?: number
}

/** Hair is drawn a little brighter than the chosen colour, because the picture of the strands darkens it. */
const BRIGHTER = 1.16

/**
 * Builds a surface of `rows` + 1 rows with `columns` + 1 points each. Set `closed` if the last column lies on the
 * first.
 */
export function surface(
  rows: number,
  columns: number,
  colour: ColorRepresentation,
  vertex: (row: number, column: number) => Vertex,
  closed = false,
): BufferGeometry {
  const { r, g, b } = new Color(colour)
  const position: number[] = []
  const uv: number[] = []
  const color: number[] = []
  const index: number[] = []
  for (let row = 0; row <= rows; row++)
    for (let column = 0; column <= columns; column++) {
      const { at, texture, tone = 1 } = vertex(row, column)
      const bright = BRIGHTER * tone
      position.push(at.x, at.y, at.z)
      uv.push(...texture)
      color.push(Math.min(1, r * bright), Math.min(1, g * bright), Math.min(1, b * bright))
      if (column === columns || row === rows) continue
      const here = row * (columns + 1) + column
      const below = here + columns + 1
      index.push(here, below, here + 1, here + 1, below, below + 1)
    }
  const geometry = new BufferGeometry().setIndex(index)
  geometry.setAttribute('position', new Float32BufferAttribute(position, 3))
  geometry.setAttribute('uv', new Float32BufferAttribute(uv, 2))
  geometry.setAttribute('color', new Float32BufferAttribute(color, 3))
  geometry.computeVertexNormals()
  if (closed) mendSeam(geometry, columns, rows)
  return geometry
}
