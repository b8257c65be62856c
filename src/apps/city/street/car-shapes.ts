// A car or a carriage as two shapes: the parts in the car's own colour, and the dark rest. Its length lies along z.
import { BoxGeometry, type BufferGeometry, CylinderGeometry, Float32BufferAttribute } from 'three'
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js'

const WIDE = 1.75
const FOOT = 0.35
const CABIN_WIDE = 0.86 * WIDE
const CABIN_HIGH = 0.7

/**
 * What one part's colour is multiplied by. Lamps have large factors, because they belong to the same dark shape as the
 * glass.
 */
type Tint = readonly [r: number, g: number, b: number]
const PLAIN: Tint = [1, 1, 1]
const RUBBER: Tint = [0.5, 0.45, 0.4]
const LAMP: Tint = [36, 26, 13]
const TAIL: Tint = [22, 1.2, 0.6]
const HORSE: Tint = [3.6, 2.6, 1.7]
const MANE: Tint = [0.7, 0.7, 0.7]

function tinted(shape: BufferGeometry, tint: Tint): BufferGeometry {
  const { count } = shape.getAttribute('position')
  shape.setAttribute('color', new Float32BufferAttribute(Array.from({ length: count }, () => tint).flat(), 3))
  return shape
}

/** A block that stands at height `y`. Its top is shorter by `front` and `back`, and narrower by `side` on each side. */
function block(
  [wide, high, long]: readonly [number, number, number],
  [x, y, z]: readonly [number, number, number],
  { front = 0, back = 0, side = 0 } = {},
): BufferGeometry {
  const shape = new BoxGeometry(wide, high, long)
  const corners = shape.getAttribute('position')
  for (let at = 0; at < corners.count; at++) {
    if (corners.getY(at) < 0) continue
    const cx = corners.getX(at)
    const cz = corners.getZ(at)
    corners.setX(at, cx - Math.sign(cx) * side)
    corners.setZ(at, cz - (cz > 0 ? front : -back))
  }
  shape.computeVertexNormals()
  return shape.translate(x, y + high / 2, z)
}

const wheel = (x: number, z: number, r: number) =>
  tinted(new CylinderGeometry(r, r, 0.2, 12).rotateZ(Math.PI / 2).translate(x, r, z), RUBBER)

const wheels = (long: number, r: number) =>
  [-1, 1].flatMap((side) => [-0.31, 0.31].map((at) => wheel((side * WIDE) / 2, at * long, r)))

/** A horse in the shafts of its carriage. */
function horse(front: number): BufferGeometry[] {
  const middle = front + 1.25
  const leg = (x: number, z: number) => tinted(block([0.16, 0.95, 0.18], [x, 0, middle + z]), HORSE)
  return [
    tinted(block([0.6, 0.75, 1.7], [0, 0.9, middle], { side: 0.08 }), HORSE),
    ...[leg(-0.2, -0.7), leg(0.2, -0.7), leg(-0.2, 0.68), leg(0.2, 0.68)],
    tinted(block([0.3, 0.85, 0.5], [0, 1.4, middle + 0.85], { front: -0.25, back: 0.25 }), HORSE),
    tinted(block([0.28, 0.32, 0.75], [0, 2.02, middle + 1.3], { front: 0.1 }), HORSE),
    tinted(block([0.1, 0.8, 0.2], [0, 1.55, middle + 0.62], { front: -0.22, back: 0.22 }), MANE),
    ...[-0.42, 0.42].map((x) => tinted(block([0.07, 0.07, 2.4], [x, 1.05, front + 0.9]), RUBBER)),
  ]
}

export function carShapes(era: number): { body: BufferGeometry; dark: BufferGeometry } {
  const [high, long] = era === 0 ? [1, 3.2] : [0.85, 4.2]
  const [cabinLong, cabinAt] = era === 0 ? [long / 2, 0.3] : [0.48 * long, -0.15]
  const top = FOOT + high
  const slope = era === 0 ? { side: 0.04 } : { front: 0.45, back: era === 3 ? 0.5 : 0.25, side: 0.12 }
  const cabin = tinted(block([CABIN_WIDE, CABIN_HIGH, cabinLong], [0, top, cabinAt], slope), PLAIN)
  const roofLong = cabinLong - (slope.front ?? 0) - (slope.back ?? 0)
  const roofAt = cabinAt + ((slope.back ?? 0) - (slope.front ?? 0)) / 2
  const roof = block([CABIN_WIDE - 2 * slope.side, 0.06, roofLong], [0, top + CABIN_HIGH, roofAt])
  const body = block(
    [WIDE, high, long],
    [0, FOOT, 0],
    era === 0 ? { side: -0.06 } : { front: 0.12, back: 0.08, side: 0.07 },
  )
  const lamps = [-0.6, 0.6].flatMap((x) => [
    tinted(block([0.3, 0.2, 0.06], [x, top - 0.42, long / 2 - 0.02]), LAMP),
    tinted(block([0.3, 0.16, 0.06], [x, top - 0.4, 0.02 - long / 2]), TAIL),
  ])
  // A dark plate under the car is its shadow.
  const shade = tinted(block([WIDE - 0.1, 0.02, long - 0.2], [0, 0.05, 0]), PLAIN)
  const more = era === 0 ? horse(long / 2) : lamps
  return {
    body: tinted(mergeGeometries([body, roof]), PLAIN),
    dark: mergeGeometries([cabin, shade, ...wheels(long, era === 0 ? 0.52 : 0.38), ...more]),
  }
}
