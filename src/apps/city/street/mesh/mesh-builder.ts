// Collects the triangles of a whole city in three layers; each layer becomes one mesh. x runs east, z south, y up.
import { BufferAttribute, BufferGeometry } from 'three'
import { type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { linearColour } from './colours.ts'
import { type Surface, surfaceNumber } from './surfaces.ts'

/**
 * How long the side of a tile is in the streets, and how high one pixel of a drawing becomes. The proportions are the
 * same as on the map.
 */
export const STREET_TILE = 10
export const STREET_PIXEL = STREET_TILE / Math.hypot(32, 16)

export type Point3 = readonly [x: number, y: number, z: number]

/** Walls and ground; flat marks that lie on them; marks that shine by themselves. */
type LayerName = 'solid' | 'decal' | 'glow'

/** A list of numbers in one large block, which doubles whenever it is full. */
class Floats {
  private all = new Float32Array(3 * 4096)
  length = 0

  add(a: number, b: number, c: number): void {
    if (this.length + 3 > this.all.length) {
      const more = new Float32Array(2 * this.all.length)
      more.set(this.all)
      this.all = more
    }
    this.all[this.length++] = a
    this.all[this.length++] = b
    this.all[this.length++] = c
  }

  attribute = () => new BufferAttribute(this.all.slice(0, this.length), 3)
}

interface Layer {
  readonly position: Floats
  readonly normal: Floats
  readonly color: Floats
  readonly surface: Floats
}
const newLayer = (): Layer => ({
  position: new Floats(),
  normal: new Floats(),
  color: new Floats(),
  surface: new Floats(),
})

type Part = readonly [s: number, t: number]
type Corner3 = readonly [Part, Part, Part]
/** Where the corners of a rectangle's two triangles are: (0, 0) is its first corner, and (1, 1) the opposite one. */
const FIRST: Corner3 = [
  [0, 0],
  [1, 0],
  [1, 1],
]
const SECOND: Corner3 = [
  [0, 0],
  [1, 1],
  [0, 1],
]

/** The shade of a round wall by its angle: brightest towards the south. */
const roundShade = (angle: number) => 0.82 + 0.18 * Math.max(0, Math.sin(angle))

export class StreetMeshBuilder {
  /** What the next triangles are made of. */
  surface: Surface = 'plain'
  private readonly layers: Readonly<Record<LayerName, Layer>> = {
    solid: newLayer(),
    decal: newLayer(),
    glow: newLayer(),
  }

  /** Triangles in all layers. */
  get count(): number {
    return Object.values(this.layers).reduce((sum, { position }) => sum + position.length / 9, 0)
  }

  /** Adds a triangle. A city has a hundred thousand of them, so this creates no objects on the way. */
  tri(name: LayerName, a: Point3, b: Point3, c: Point3, rgb: Rgb, parts = FIRST): void {
    const ux = b[0] - a[0]
    const uy = b[1] - a[1]
    const uz = b[2] - a[2]
    const vx = c[0] - a[0]
    const vy = c[1] - a[1]
    const vz = c[2] - a[2]
    const nx = uy * vz - uz * vy
    const ny = uz * vx - ux * vz
    const nz = ux * vy - uy * vx
    const long = Math.sqrt(nx * nx + ny * ny + nz * nz)
    if (long < 1e-9) return
    const layer = this.layers[name]
    const made = surfaceNumber(this.surface)
    const tone = linearColour(rgb)
    for (let corner = 0; corner < 3; corner++) {
      const at = corner === 0 ? a : corner === 1 ? b : c
      const part = parts[corner] ?? parts[0]
      layer.position.add(at[0], at[1], at[2])
      layer.normal.add(nx / long, ny / long, nz / long)
      layer.color.add(tone[0], tone[1], tone[2])
      layer.surface.add(made, part[0], part[1])
    }
  }

  quad(layer: LayerName, a: Point3, b: Point3, c: Point3, d: Point3, rgb: Rgb): void {
    this.tri(layer, a, b, c, rgb)
    this.tri(layer, a, c, d, rgb, SECOND)
  }

  /** A level rectangle between two corners. */
  flat(layer: LayerName, [x0, z0, x1, z1]: readonly [number, number, number, number], y: number, rgb: Rgb): void {
    this.quad(layer, [x0, y, z0], [x0, y, z1], [x1, y, z1], [x1, y, z0], rgb)
  }

  poly(layer: LayerName, points: readonly Point3[], rgb: Rgb): void {
    const [first, ...rest] = points
    for (const [at, point] of rest.entries()) {
      const next = rest[at + 1]
      if (first && next) this.tri(layer, first, point, next, rgb)
    }
  }

  /** A box without a floor. If it has no height, only its top is added. */
  box([ax, y0, az]: Point3, [bx, y1, bz]: Point3, side: Rgb, top: Rgb, layer: LayerName = 'solid'): void {
    const x0 = Math.min(ax, bx)
    const x1 = Math.max(ax, bx)
    const z0 = Math.min(az, bz)
    const z1 = Math.max(az, bz)
    if (y1 - y0 >= 0.0001) {
      this.quad(layer, [x0, y0, z1], [x1, y0, z1], [x1, y1, z1], [x0, y1, z1], side)
      this.quad(layer, [x1, y0, z1], [x1, y0, z0], [x1, y1, z0], [x1, y1, z1], shadeRgb(side, 0.82))
      this.quad(layer, [x1, y0, z0], [x0, y0, z0], [x0, y1, z0], [x1, y1, z0], shadeRgb(side, 0.9))
      this.quad(layer, [x0, y0, z0], [x0, y0, z1], [x0, y1, z1], [x0, y1, z0], shadeRgb(side, 0.76))
    }
    this.flat(layer, [x0, z0, x1, z1], y1, top)
  }

  cyl([x, y0, z]: Point3, y1: number, r: number, side: Rgb, top: Rgb, segments = 12): void {
    this.lathe(
      [x, z],
      [
        [r, y0],
        [r, y1],
      ],
      side,
      segments,
    )
    for (let k = 0; k < segments; k++) {
      const a = (k / segments) * 2 * Math.PI
      const b = ((k + 1) / segments) * 2 * Math.PI
      const rim = (angle: number): Point3 => [x + r * Math.cos(angle), y1, z + r * Math.sin(angle)]
      this.tri('solid', [x, y1, z], rim(b), rim(a), top)
    }
  }

  /** Builds a round, upright shape from its profile: the radius and height of each ring, the lowest first. */
  lathe(
    [x, z]: readonly [x: number, z: number],
    profile: readonly (readonly [r: number, y: number])[],
    rgb: Rgb,
    segments = 14,
  ): void {
    for (const [at, [r1, y1]] of profile.entries()) {
      const [r0, y0] = profile[at - 1] ?? [0, 0]
      if (at === 0) continue
      for (let k = 0; k < segments; k++) {
        const a = (k / segments) * 2 * Math.PI
        const b = ((k + 1) / segments) * 2 * Math.PI
        const on = (angle: number, r: number, y: number): Point3 => [
          x + r * Math.cos(angle),
          y,
          z + r * Math.sin(angle),
        ]
        const shade = shadeRgb(rgb, roundShade((a + b) / 2))
        this.quad('solid', on(a, r0, y0), on(a, r1, y1), on(b, r1, y1), on(b, r0, y0), shade)
      }
    }
  }

  cone([x, y0, z]: Point3, r: number, y1: number, rgb: Rgb, segments = 9): void {
    this.lathe(
      [x, z],
      [
        [r, y0],
        [0.001, y1],
      ],
      rgb,
      segments,
    )
  }

  /** `stretch` is the ball's height divided by its width. */
  ball([x, y, z]: Point3, r: number, rgb: Rgb, { segments = 8, stretch = 1, rings = 5 } = {}): void {
    const profile = Array.from({ length: rings + 1 }, (_, at): readonly [number, number] => {
      const angle = (at / rings - 0.5) * Math.PI
      return [Math.max(0.001, Math.cos(angle) * r), y + Math.sin(angle) * r * stretch]
    })
    this.lathe([x, z], profile, rgb, segments)
  }

  /** Null if nothing was added. */
  geometry(name: LayerName): BufferGeometry | null {
    const { position, normal, color, surface } = this.layers[name]
    if (!position.length) return null
    const geometry = new BufferGeometry()
    geometry.setAttribute('position', position.attribute())
    geometry.setAttribute('normal', normal.attribute())
    geometry.setAttribute('color', color.attribute())
    geometry.setAttribute('surface', surface.attribute())
    geometry.computeBoundingSphere()
    return geometry
  }
}
