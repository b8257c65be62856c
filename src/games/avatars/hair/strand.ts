// A flat strand of hair along a curve.
import { type BufferGeometry, type ColorRepresentation, CubicBezierCurve3, type Vector3 } from 'three'
import { times } from '../solids/solids.ts'
import { surface, vec } from './surface.ts'

const { PI, cos, min, sin } = Math

export type Curve = readonly [Vector3, Vector3, Vector3, Vector3]

export interface StrandOptions {
  /** Returns the direction that the strand's flat side faces at a given point. */
  out: (place: Vector3) => Vector3
  along?: number
  around?: number
  taper?: number
  /** How wide the end of a tapered strand is, as a share of its full width. */
  tip?: number
  /** How wide the strand's root is, as a share of its full width. */
  root?: number
  /** How much darker the strand's root is, from 0 to 1. */
  dark?: number
  /** Which part of the hair picture covers the strand: `u` is the part's left edge, `v` its height. */
  u?: number
  v?: number
}

export function hairStrand(
  [p0, p1, p2, p3]: Curve,
  width: number,
  thickness: number,
  colour: ColorRepresentation,
  options: StrandOptions,
): BufferGeometry {
  const { out, along = 8, around = 5, taper = 0.8, tip = 0, root = 1, dark = 0.12, u = 0, v = 1 } = options
  const curve = new CubicBezierCurve3(p0, p1, p2, p3)
  const cuts = times(along + 1, (at) => {
    const x = at / along
    const centre = curve.getPoint(x)
    const ahead = curve.getTangent(x)
    const side = ahead.clone().cross(out(centre).normalize())
    if (side.length() < 1e-4) side.set(1, 0, 0)
    const up = side.normalize().clone().cross(ahead)
    const grown = root + (1 - root) * min(1, x / 0.18)
    const wide = (width * (1 - x) ** taper + tip * width) * grown
    const deep = thickness * (1 - 0.55 * x) * (0.5 + 0.5 * grown)
    return { centre, side: side.multiplyScalar(wide / 2), up: up.multiplyScalar(deep / 2) }
  })
  return surface(along, around, colour, (row, column) => {
    const cut = cuts[row]
    const angle = (2 * PI * column) / around
    const at = vec(0, 0, 0)
    if (cut) at.copy(cut.centre).addScaledVector(cut.side, cos(angle)).addScaledVector(cut.up, sin(angle))
    const down = row / along
    return { at, texture: [u + (column / around) * 0.16, down * v], tone: 1 - dark * (1 - down) }
  })
}
