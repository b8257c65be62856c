// The small solids that people, and the things they hold, are built from. Each point has its own colour, so that all
// solids merge into one geometry.
import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  type ColorRepresentation,
  ConeGeometry,
  CylinderGeometry,
  Euler,
  Matrix4,
  Quaternion,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three'

export type Place = readonly [x: number, y: number, z: number]

/** Shapes of radius 1, height 1 or side 1; the cone's tip is up, the ring lies in the x-y plane. */
const SHAPES = {
  ball: new SphereGeometry(1, 18, 12),
  bead: new SphereGeometry(1, 10, 7),
  rod: new CylinderGeometry(1, 1, 1, 16),
  box: new BoxGeometry(1, 1, 1),
  cone: new ConeGeometry(1, 1, 16),
  ring: new TorusGeometry(1, 0.22, 6, 20),
} as const satisfies Readonly<Record<string, BufferGeometry>>
type Shape = keyof typeof SHAPES

/** The colour with each channel times `by`: ("#804020", 0.5) gives "#402010". */
export function shade(colour: string, by: number): string {
  const channel = (at: number) => Math.min(255, Math.round(Number.parseInt(colour.slice(at, at + 2), 16) * by))
  return `#${[1, 3, 5].map((at) => channel(at).toString(16).padStart(2, '0')).join('')}`
}

export function painted<Solid extends BufferGeometry>(solid: Solid, colour: ColorRepresentation): Solid {
  const { r, g, b } = new Color(colour)
  const points = solid.getAttribute('position').count
  const colours = new Float32Array(points * 3)
  for (let at = 0; at < colours.length; at += 3) {
    colours[at] = r
    colours[at + 1] = g
    colours[at + 2] = b
  }
  solid.setAttribute('color', new BufferAttribute(colours, 3))
  return solid
}

/** Makes a solid of the given size, turned (radians about x, y and z) and moved to its place. */
export function solid(
  shape: Shape,
  colour: ColorRepresentation,
  [x, y, z]: Place,
  size: number | Place,
  [turnX, turnY, turnZ]: Place = [0, 0, 0],
): BufferGeometry {
  const [wide, high, deep] = typeof size === 'number' ? [size, size, size] : size
  const turn = new Quaternion().setFromEuler(new Euler(turnX, turnY, turnZ))
  const place = new Matrix4().compose(new Vector3(x, y, z), turn, new Vector3(wide, high, deep))
  return painted(SHAPES[shape].clone().applyMatrix4(place), colour)
}

/** Merges the solids into one geometry and frees them. Much faster than the helper of three.js, which does more. */
export function merge(solids: BufferGeometry[]): BufferGeometry {
  const merged = new BufferGeometry()
  const points = solids.reduce((sum, one) => sum + one.getAttribute('position').count, 0)
  for (const [name, { array, itemSize, normalized }] of Object.entries(solids[0]?.attributes ?? {})) {
    const all = array instanceof Uint8Array ? new Uint8Array(points * itemSize) : new Float32Array(points * itemSize)
    let at = 0
    for (const one of solids) {
      const values = one.getAttribute(name).array
      all.set(values, at)
      at += values.length
    }
    merged.setAttribute(name, new BufferAttribute(all, itemSize, normalized))
  }
  merged.setIndex(new BufferAttribute(mergeIndexes(solids, points), 1))
  for (const one of solids) one.dispose()
  return merged
}

function mergeIndexes(solids: BufferGeometry[], points: number): Uint16Array | Uint32Array {
  const corners = solids.reduce((sum, one) => sum + (one.index?.count ?? 0), 0)
  const all = points < 2 ** 16 ? new Uint16Array(corners) : new Uint32Array(corners)
  let at = 0
  let first = 0
  for (const one of solids) {
    for (const corner of one.index?.array ?? []) all[at++] = first + corner
    first += one.getAttribute('position').count
  }
  return all
}

export const times = <Item>(count: number, make: (at: number) => Item): Item[] =>
  Array.from({ length: count }, (_, at) => make(at))

/** Makes something for both sides of the body: first the left (1), then the right (-1). */
export const both = <Item>(make: (side: 1 | -1) => Item): Item[] => [make(1), make(-1)]
