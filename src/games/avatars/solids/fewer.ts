// Leaves out triangles of a body, for people who are further away.
import { BufferAttribute, BufferGeometry } from 'three'

/** A body may reach at most this many cubes of the grid to each side, and twice as many above its feet. */
const REACH = 64

/**
 * Returns the body with fewer triangles: points that look alike and lie in the same cube of `size` metres are merged. A
 * size of 0.03 leaves about 40% of the triangles. The surface `kept` stays as it is, because people look at faces.
 */
export function fewerTriangles(whole: BufferGeometry, size: number, kept: number): BufferGeometry {
  const values = (name: string) => whole.getAttribute(name).array
  const place = values('position')
  const colour = values('color')
  const surface = values('surface')
  const joint = values('skinIndex')
  const cell = (at: number) => Math.round((place[at] ?? 0) / size) + REACH
  const tone = (at: number) => Math.round(6 * (colour[at] ?? 0))
  const first = new Map<number, number>()
  const standsFor = new Uint32Array(surface.length)
  for (let point = 0; point < standsFor.length; point++) {
    const at = 3 * point
    const kind = surface[point] ?? 0
    const where = (cell(at) * 128 + cell(at + 1)) * 128 + cell(at + 2)
    const what = ((tone(at) * 8 + tone(at + 1)) * 8 + tone(at + 2)) * 128 + (joint[4 * point] ?? 0) * 4 + kind
    const key = where * 65_536 + what
    const other = kind === kept ? undefined : first.get(key)
    if (other === undefined) first.set(key, point)
    standsFor[point] = other ?? point
  }
  const corners: number[] = []
  const all = whole.index?.array ?? []
  for (let at = 0; at < all.length; at += 3) {
    const a = standsFor[all[at] ?? 0] ?? 0
    const b = standsFor[all[at + 1] ?? 0] ?? 0
    const c = standsFor[all[at + 2] ?? 0] ?? 0
    if (a !== b && b !== c && c !== a) corners.push(a, b, c)
  }
  const fewer = new BufferGeometry()
  for (const [name, attribute] of Object.entries(whole.attributes)) fewer.setAttribute(name, attribute)
  const Row = whole.index?.array instanceof Uint32Array ? Uint32Array : Uint16Array
  return fewer.setIndex(new BufferAttribute(new Row(corners), 1))
}
