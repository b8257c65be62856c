// A pen that builds a drawing in the street. The building looks as it does on the map, down to which windows are lit.
import { type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { type IsoPen, type LotPoint, layPanes, type Panes, type Span, type Spot2 } from '../../paint/pen/iso-pen.ts'
import { cssRgb, dullColour } from './colours.ts'
import { type Point3, STREET_PIXEL, STREET_TILE, type StreetMeshBuilder } from './mesh-builder.ts'
import type { Surface } from './surfaces.ts'

/** A rectangle on the ground, in units. */
export type Foot = readonly [x0: number, z0: number, x1: number, z1: number]

const sizeOf = ([x0, z0, x1, z1]: Foot) => (x1 - x0) * (z1 - z0)

/** A side of a building. The map only shows the south and the east side. */
export type Side = 'south' | 'east' | 'north' | 'west'

/** Blocks narrower than this, in tiles, are not drawn with the walls' material. */
const LEAST_WALL = 0.45
/** In pixels: a shape that faces south and reaches from the ground to at least this height counts as a door. */
const DOOR_HIGH = 5

/** Gap between a mark and the wall it lies on. */
const OFF_WALL = 0.04
const RAISED = 0.03
/** How wide a window's frame is. */
const FRAME = 0.12
const THINNEST = 0.12
/** In pixels: blocks and cylinders that begin no higher than this are in a walker's way. */
const ON_GROUND = 1
const DARK_PANE: Rgb = [40, 50, 60]
const LIT_PANE: Rgb = [246, 231, 160]
const isSame = (a: number, b: number) => Math.abs(a - b) < 0.000001

export class MeshIsoPen implements IsoPen {
  /** The parts of the ground that the building covers. */
  readonly feet: Foot[] = []
  /** The largest block that stands on the ground, and its height. */
  body: { readonly foot: Foot; readonly high: number } | null = null
  /** Sides that have windows, and whether the drawing shows a door. */
  readonly glazed = new Set<Side>()
  hasDoor = false
  private last: { u: Span; v: Span } | null = null

  /** (x, y) is the building's top left tile. `dull` fades the colours, for abandoned buildings. */
  constructor(
    private readonly builder: StreetMeshBuilder,
    private readonly x: number,
    private readonly y: number,
    private readonly dull: boolean,
    private readonly walls: Surface,
  ) {}

  private at(u: number, v: number, z = 0): Point3 {
    return [(this.x + u) * STREET_TILE, z * STREET_PIXEL, (this.y + v) * STREET_TILE]
  }

  private worn(rgb: Rgb): Rgb {
    return this.dull ? dullColour(rgb) : rgb
  }

  fill(points: readonly LotPoint[], colour: string): void {
    const rgb = cssRgb(colour)
    if (!rgb || points.length < 3) return
    this.builder.surface = 'plain'
    const heights = points.map(([, , z = 0]) => z)
    const isUpright = points.every(([, v]) => isSame(v, points[0]?.[1] ?? 0))
    if (isUpright && Math.min(...heights) <= ON_GROUND && Math.max(...heights) >= DOOR_HIGH) this.hasDoor = true
    this.builder.poly(
      'decal',
      points.map(([u, v, z]) => this.at(u, v, z)),
      this.worn(rgb),
    )
  }

  /** Builds upright lines as posts, and others as flat strips. */
  line(points: readonly LotPoint[], colour: string, width = 1): void {
    const rgb = cssRgb(colour)
    if (!rgb) return
    const worn = this.worn(rgb)
    this.builder.surface = 'plain'
    const half = Math.max(THINNEST, width * STREET_PIXEL * 0.5) / 2
    for (const [at, point] of points.entries()) {
      const next = points[at + 1]
      if (!next) break
      const [px, py, pz] = this.at(...point)
      const [qx, qy, qz] = this.at(...next)
      if (isSame(px, qx) && isSame(pz, qz)) {
        const low = Math.min(py, qy)
        const high = Math.max(py, qy)
        this.builder.box([px - half, low, pz - half], [px + half, high, pz + half], worn, worn)
        continue
      }
      const long = Math.hypot(qx - px, qz - pz)
      const ax = (-(qz - pz) / long) * half
      const az = ((qx - px) / long) * half
      const from = py + RAISED
      const to = qy + RAISED
      const corners = [
        [px + ax, from, pz + az],
        [qx + ax, to, qz + az],
        [qx - ax, to, qz - az],
        [px - ax, from, pz - az],
      ] as const
      this.builder.quad('decal', ...corners, worn)
    }
  }

  box(u: Span, v: Span, [low, high]: Span, colour: Rgb, top?: Rgb): void {
    const worn = this.worn(colour)
    const from = this.at(u[0], v[0], low)
    const to = this.at(u[1], v[1], high)
    this.builder.surface = Math.min(u[1] - u[0], v[1] - v[0]) < LEAST_WALL ? 'plain' : this.walls
    this.builder.box(from, to, worn, top ? this.worn(top) : shadeRgb(worn, 1.12))
    this.last = { u: [Math.min(...u), Math.max(...u)], v: [Math.min(...v), Math.max(...v)] }
    if (low > ON_GROUND) return
    const foot = [
      Math.min(from[0], to[0]),
      Math.min(from[2], to[2]),
      Math.max(from[0], to[0]),
      Math.max(from[2], to[2]),
    ] as const
    this.feet.push(foot)
    if (!this.body || sizeOf(foot) > sizeOf(this.body.foot)) this.body = { foot, high: to[1] }
  }

  /** If the windows are on the newest box, repeats them on the opposite side of the box, which the map never shows. */
  windows(panes: Panes): void {
    const isSouth = panes.side === 'S'
    this.glaze(panes, OFF_WALL)
    this.glazed.add(isSouth ? 'south' : 'east')
    const across = isSouth ? this.last?.v : this.last?.u
    if (!across || !isSame(across[1], panes.at)) return
    this.glaze({ ...panes, at: across[0], seed: panes.seed + 7 }, -OFF_WALL)
    this.glazed.add(isSouth ? 'north' : 'west')
  }

  private glaze(panes: Panes, off: number): void {
    const { side, at } = panes
    const dark = this.worn(cssRgb(panes.dark) ?? DARK_PANE)
    const bright = cssRgb(panes.bright) ?? LIT_PANE
    const place = (along: number, z: number): Point3 => {
      const [x, y, end] = side === 'S' ? this.at(along, at, z) : this.at(at, along, z)
      return side === 'S' ? [x, y, end + off] : [x + off, y, end]
    }
    const { builder } = this
    // A tower's glass has no frames.
    const isCurtain = (panes.many ?? 0) >= 8
    const [beside, above] = isCurtain ? [0, 0] : [FRAME / STREET_TILE, FRAME / STREET_PIXEL]
    builder.surface = isCurtain ? 'glass' : 'window'
    layPanes(panes, ([start, end], [foot, head], isLit) => {
      const from = start - beside
      const to = end + beside
      const low = foot - above
      const high = head + above
      const corners = [place(from, low), place(to, low), place(to, high), place(from, high)] as const
      builder.quad(isLit ? 'glow' : 'decal', ...corners, isLit ? bright : dark)
    })
  }

  gable(
    [left, right]: Span,
    [back, front]: Span,
    z: number,
    rise: number,
    axis: 'u' | 'v',
    roof: Rgb,
    wall: Rgb,
  ): void {
    const tiles = this.worn(roof)
    const gable = this.worn(wall)
    const [nw, ne, se, sw] = this.corners([left, right], [back, front], z)
    const { builder } = this
    builder.surface = 'tiles'
    if (axis === 'u') {
      const middle = (back + front) / 2
      const west = this.at(left, middle, z + rise)
      const east = this.at(right, middle, z + rise)
      builder.quad('solid', ne, nw, west, east, shadeRgb(tiles, 0.86))
      builder.quad('solid', sw, se, east, west, tiles)
      builder.surface = this.walls
      builder.tri('solid', se, ne, east, shadeRgb(gable, 0.82))
      builder.tri('solid', nw, sw, west, shadeRgb(gable, 0.76))
      return
    }
    const middle = (left + right) / 2
    const north = this.at(middle, back, z + rise)
    const south = this.at(middle, front, z + rise)
    builder.quad('solid', nw, sw, south, north, shadeRgb(tiles, 0.92))
    builder.quad('solid', se, ne, north, south, shadeRgb(tiles, 0.78))
    builder.surface = this.walls
    builder.tri('solid', sw, se, south, gable)
    builder.tri('solid', ne, nw, north, shadeRgb(gable, 0.9))
  }

  hip(u: Span, v: Span, z: number, rise: number, colour: Rgb): void {
    const worn = this.worn(colour)
    const top = this.at((u[0] + u[1]) / 2, (v[0] + v[1]) / 2, z + rise)
    const [nw, ne, se, sw] = this.corners(u, v, z)
    this.builder.surface = 'tiles'
    this.builder.tri('solid', ne, nw, top, shadeRgb(worn, 0.84))
    this.builder.tri('solid', nw, sw, top, shadeRgb(worn, 0.9))
    this.builder.tri('solid', sw, se, top, worn)
    this.builder.tri('solid', se, ne, top, shadeRgb(worn, 0.76))
  }

  private corners([left, right]: Span, [back, front]: Span, z: number) {
    return [this.at(left, back, z), this.at(right, back, z), this.at(right, front, z), this.at(left, front, z)] as const
  }

  cyl([u, v]: Spot2, radius: number, [low, high]: Span, colour: Rgb, top?: Rgb): void {
    const worn = this.worn(colour)
    const [x, y, z] = this.at(u, v, low)
    const r = radius * STREET_TILE
    this.builder.surface = 'panels'
    this.builder.cyl([x, y, z], high * STREET_PIXEL, r, worn, top ? this.worn(top) : shadeRgb(worn, 1.15))
    if (low <= ON_GROUND) this.feet.push([x - r, z - r, x + r, z + r])
  }

  dome([u, v]: Spot2, radius: number, z: number, colour: Rgb): void {
    const [x, y, south] = this.at(u, v, z)
    const r = radius * STREET_TILE
    this.builder.surface = 'panels'
    const profile = Array.from({ length: 6 }, (_, k): readonly [number, number] => {
      const angle = (k / 5) * (Math.PI / 2)
      return [Math.max(0.001, Math.cos(angle) * r), y + Math.sin(angle) * r * 0.85]
    })
    this.builder.lathe([x, south], profile, this.worn(colour))
  }
}
