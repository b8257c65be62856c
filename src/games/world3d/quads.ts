// Collects many flat surfaces into one mesh, which is drawn in a single call.
import { Box3, BufferAttribute, BufferGeometry, Color, type Group, type Material, Mesh, Sphere, Vector3 } from 'three'
import type { Track } from './track.ts'

export type Point = readonly [x: number, y: number, z: number]
export type Uv = readonly [u: number, v: number]
export type Corners<Of> = readonly [Of, Of, Of, Of]

const UNIT_SQUARE: Corners<Uv> = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
]

/** The material's colour is multiplied by this at a corner. White, or 1, leaves it as it is. */
export type Tone = Color | number

const WHITE = new Color(1, 1, 1)
const isOne = (tones: Tone | Corners<Tone>): tones is Tone => !Array.isArray(tones)

interface WallLook {
  scale?: number
  wide?: number
  u?: number
  v?: number
  tones?: readonly [Tone, Tone]
}

export class Quads {
  readonly pos: number[] = []
  readonly nor: number[] = []
  readonly uv: number[] = []
  readonly tone: number[] = []
  readonly idx: number[] = []

  /** Adds a surface. Its corners go anticlockwise for somebody in front of it, which is where the normal points. */
  quad(
    a: Point,
    b: Point,
    c: Point,
    d: Point,
    normal: Point,
    uvs: Corners<Uv> = UNIT_SQUARE,
    tones: Tone | Corners<Tone> = 1,
  ): void {
    const first = this.pos.length / 3
    const [nx, ny, nz] = normal
    const [ua, ub, uc, ud] = uvs
    // Make no objects here, because a scene has tens of thousands of these quads.
    this.pos.push(a[0], a[1], a[2], b[0], b[1], b[2], c[0], c[1], c[2], d[0], d[1], d[2])
    this.nor.push(nx, ny, nz, nx, ny, nz, nx, ny, nz, nx, ny, nz)
    this.uv.push(ua[0], ua[1], ub[0], ub[1], uc[0], uc[1], ud[0], ud[1])
    if (isOne(tones)) for (let corner = 0; corner < 4; corner++) this.addTone(tones)
    else for (const tone of tones) this.addTone(tone)
    this.idx.push(first, first + 1, first + 2, first, first + 2, first + 3)
  }

  private addTone(tone: Tone): void {
    if (typeof tone === 'number') this.tone.push(tone, tone, tone)
    else this.tone.push(tone.r, tone.g, tone.b)
  }

  /**
   * Adds an upright wall from one point of the ground to another. Its texture repeats every `scale` units. If `wide` is
   * set, it replaces `scale` along the wall. `tones` are for the foot and the top of the wall.
   */
  wall(
    [x0, z0]: readonly [number, number],
    [x1, z1]: readonly [number, number],
    [y0, y1]: readonly [number, number],
    [nx, nz]: readonly [number, number],
    { scale = 4, wide, u = 0, v = 0, tones = [1, 1] }: WallLook = {},
  ): void {
    const end = u + Math.hypot(x1 - x0, z1 - z0) / (wide ?? scale)
    const low = v + y0 / scale
    const high = v + y1 / scale
    const [foot, top] = tones
    this.quad(
      [x0, y0, z0],
      [x1, y0, z1],
      [x1, y1, z1],
      [x0, y1, z0],
      [nx, 0, nz],
      [
        [u, low],
        [end, low],
        [end, high],
        [u, high],
      ],
      [foot, foot, top, top],
    )
  }

  /**
   * Adds a level surface that is seen from above or from below. With a `scale`, the textures of neighbouring surfaces
   * fit together.
   */
  flat(
    x0: number,
    z0: number,
    x1: number,
    z1: number,
    y: number,
    { up = true, scale = 0, tone = 1 as Tone } = {},
  ): void {
    const corners: Corners<readonly [number, number]> = up
      ? [
          [x0, z1],
          [x1, z1],
          [x1, z0],
          [x0, z0],
        ]
      : [
          [x0, z0],
          [x1, z0],
          [x1, z1],
          [x0, z1],
        ]
    const [a, b, c, d] = corners.map(([x, z]): Point => [x, y, z]) as unknown as Corners<Point>
    const uvs = scale ? (corners.map(([x, z]): Uv => [x / scale, z / scale]) as unknown as Corners<Uv>) : UNIT_SQUARE
    this.quad(a, b, c, d, [0, up ? 1 : -1, 0], uvs, tone)
  }

  /**
   * Adds a block without an underside. `foot` is how bright its sides are at the bottom: 1 is as bright as at the top.
   */
  block(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number, color: Color = WHITE, foot = 1): void {
    const low = color.clone().multiplyScalar(foot)
    const options = { tones: [low, color] as const }
    this.wall([x0, z1], [x1, z1], [y0, y1], [0, 1], options)
    this.wall([x1, z0], [x0, z0], [y0, y1], [0, -1], options)
    this.wall([x1, z1], [x1, z0], [y0, y1], [1, 0], options)
    this.wall([x0, z0], [x0, z1], [y0, y1], [-1, 0], options)
    this.flat(x0, z0, x1, z1, y1, { tone: color })
  }

  /** Adds an upright picture. Its middle is at the given point, and it faces (nx, nz). */
  board(
    [x, y, z]: Point,
    [nx, nz]: readonly [number, number],
    width: number,
    height: number,
    uvs: Corners<Uv> = UNIT_SQUARE,
    tone: Tone = 1,
  ): void {
    // The vector from the picture's middle to its right edge, as seen by somebody in front of it.
    const rx = (nz * width) / 2
    const rz = (-nx * width) / 2
    const low = y - height / 2
    const high = y + height / 2
    this.quad(
      [x - rx, low, z - rz],
      [x + rx, low, z + rz],
      [x + rx, high, z + rz],
      [x - rx, high, z - rz],
      [nx, 0, nz],
      uvs,
      tone,
    )
  }

  /** Returns null if nothing was added. */
  geometry(): BufferGeometry | null {
    if (!this.idx.length) return null
    const geometry = new BufferGeometry()
    // Three's own attribute classes take ten times as long to copy a list.
    const places = Float32Array.from(this.pos)
    geometry.setAttribute('position', new BufferAttribute(places, 3))
    geometry.setAttribute('normal', new BufferAttribute(Float32Array.from(this.nor), 3))
    geometry.setAttribute('uv', new BufferAttribute(Float32Array.from(this.uv), 2))
    geometry.setAttribute('color', new BufferAttribute(Float32Array.from(this.tone), 3))
    const Indexes = places.length / 3 > 65_535 ? Uint32Array : Uint16Array
    geometry.setIndex(new BufferAttribute(Indexes.from(this.idx), 1))
    geometry.boundingSphere = sphereAround(places)
    return geometry
  }
}

/** Finds the same sphere as `computeBoundingSphere`, only faster. */
function sphereAround(places: Float32Array): Sphere {
  const middle = new Box3().setFromArray(places).getCenter(new Vector3())
  let farthest = 0
  for (let at = 0; at < places.length; at += 3) {
    const x = (places[at] ?? 0) - middle.x
    const y = (places[at + 1] ?? 0) - middle.y
    const z = (places[at + 2] ?? 0) - middle.z
    farthest = Math.max(farthest, x * x + y * y + z * z)
  }
  return new Sphere(middle, Math.sqrt(farthest))
}

/** Adds the quads to the group as one mesh that never moves. Adds nothing if there are no quads. */
export function addMesh(group: Group, quads: Quads, material: Material, track: Track): void {
  const geometry = quads.geometry()
  if (!geometry) return
  const mesh = new Mesh(track(geometry), material)
  mesh.matrixAutoUpdate = false
  group.add(mesh)
}
