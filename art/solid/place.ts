// Places in space: where a part of a model lies, which way it heads, how large it is. Turns are in degrees.

export type Vec = readonly [number, number, number]

/** The nine numbers of a turn, row by row. */
type Turn = readonly [number, number, number, number, number, number, number, number, number]

export const unit = ([x, y, z]: Vec): Vec => {
  const long = Math.hypot(x, y, z)
  return [x / long, y / long, z / long]
}
export const dot = (a: Vec, b: Vec) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2]
/** a + k · b */
export const add = (a: Vec, b: Vec, k = 1): Vec => [a[0] + b[0] * k, a[1] + b[1] * k, a[2] + b[2] * k]
/** From a (0) to b (1). */
export const between = (a: Vec, b: Vec, t: number): Vec => add(a, add(b, a, -1), t)
const cross = (a: Vec, b: Vec): Vec => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]]
const rad = (degrees: number) => (degrees * Math.PI) / 180

/** `move`, `turn` and `grow` give a new place inside this one; `point` brings a point of it into the world. */
export class Place {
  constructor(
    readonly o: Vec = [0, 0, 0],
    readonly m: Turn = [1, 0, 0, 0, 1, 0, 0, 0, 1],
    readonly size = 1,
  ) {}

  point([x, y, z]: Vec): Vec {
    const { o, m, size } = this
    return [
      o[0] + size * (m[0] * x + m[1] * y + m[2] * z),
      o[1] + size * (m[3] * x + m[4] * y + m[5] * z),
      o[2] + size * (m[6] * x + m[7] * y + m[8] * z),
    ]
  }

  move(x: number, y: number, z: number) {
    return new Place(this.point([x, y, z]), this.m, this.size)
  }

  grow(k: number) {
    return new Place(this.o, this.m, this.size * k)
  }

  /** Turns about x, then y, then z (each about the axis of this place). */
  turn(ax: number, ay = 0, az = 0) {
    const a = rad(ax)
    const b = rad(ay)
    const c = rad(az)
    const ca = Math.cos(a)
    const sa = Math.sin(a)
    const cb = Math.cos(b)
    const sb = Math.sin(b)
    const cc = Math.cos(c)
    const sc = Math.sin(c)
    return this.with(
      [cc * cb, sc * cb, -sb],
      [cc * sb * sa - sc * ca, sc * sb * sa + cc * ca, cb * sa],
      [cc * sb * ca + sc * sa, sc * sb * ca - cc * sa, cb * ca],
    )
  }

  /** The same place with three new axes, given in terms of its own. */
  with(x: Vec, y: Vec, z: Vec) {
    const { m } = this
    const a: Vec = [m[0], m[1], m[2]]
    const b: Vec = [m[3], m[4], m[5]]
    const c: Vec = [m[6], m[7], m[8]]
    return new Place(
      this.o,
      [dot(a, x), dot(a, y), dot(a, z), dot(b, x), dot(b, y), dot(b, z), dot(c, x), dot(c, y), dot(c, z)],
      this.size,
    )
  }

  /** Mirrors left and right, which makes a left hand of a right one. */
  mirror() {
    return this.with([-1, 0, 0], [0, 1, 0], [0, 0, 1])
  }

  /** Points +y along `along`, and +z as near to `out` as that allows. */
  aim(along: Vec, out: Vec) {
    const y = unit(along)
    const x = unit(cross(y, out))
    return this.with(x, y, cross(x, y))
  }
}

export const WORLD = new Place()
