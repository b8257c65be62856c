// The pen that paints on the map: light from the left, the wall to the right in shade.
import { HALF_H, HALF_W, isoX, isoY } from '../../map/projection.ts'
import { type Rgb, rgbCss, shadeRgb } from '../../map/sprites/colours.ts'
import type { PicturePoint } from '../../map/sprites/sprite.ts'
import { type IsoPen, type LotPoint, layPanes, type Panes, type Span, type Spot2 } from './iso-pen.ts'
import { fillPath, oval } from './shapes.ts'

const SHADED = 0.74
/** In pixels: half the width and half the height of a circle on the ground whose radius is one tile. */
const ROUND_W = 45
const ROUND_H = 22.5

export class CanvasIsoPen implements IsoPen {
  /** (x, y) is the pixel of the lot's upper corner, on the ground. */
  constructor(
    readonly paper: CanvasRenderingContext2D,
    private readonly x: number,
    private readonly y: number,
  ) {}

  X(u: number, v: number): number {
    return this.x + isoX(u, v)
  }

  Y(u: number, v: number, z = 0): number {
    return this.y + isoY(u, v) - z
  }

  /** The pixel that lies `above` pixels over a place. */
  point([u, v, z = 0]: LotPoint, above = 0): PicturePoint {
    return [this.X(u, v), this.Y(u, v, z) - above]
  }

  private path(points: readonly LotPoint[]): void {
    this.paper.beginPath()
    for (const [u, v, z] of points) this.paper.lineTo(this.X(u, v), this.Y(u, v, z))
  }

  fill(points: readonly LotPoint[], colour: string): void {
    this.path(points)
    this.paper.fillStyle = colour
    this.paper.fill()
  }

  line(points: readonly LotPoint[], colour: string, width = 1): void {
    this.path(points)
    this.paper.strokeStyle = colour
    this.paper.lineWidth = width
    this.paper.stroke()
  }

  /** Paints an upright rectangle on a wall that faces +v. `east` does the same for a wall that faces +u. */
  private south([a, b]: Span, v: number, [low, high]: Span, colour: string): void {
    this.fill(
      [
        [a, v, low],
        [b, v, low],
        [b, v, high],
        [a, v, high],
      ],
      colour,
    )
  }

  private east(u: number, [a, b]: Span, [low, high]: Span, colour: string): void {
    this.fill(
      [
        [u, a, low],
        [u, b, low],
        [u, b, high],
        [u, a, high],
      ],
      colour,
    )
  }

  box(u: Span, v: Span, z: Span, colour: Rgb, top = shadeRgb(colour, 1.12)): void {
    const [left, right] = u
    const [back, front] = v
    const [low, high] = z
    this.south(u, front, z, rgbCss(colour))
    this.east(right, v, z, rgbCss(shadeRgb(colour, SHADED)))
    this.fill(
      [
        [left, back, high],
        [right, back, high],
        [right, front, high],
        [left, front, high],
      ],
      rgbCss(top),
    )
    this.line(
      [
        [left, front, low],
        [right, front, low],
        [right, back, low],
      ],
      'rgba(20,16,12,.45)',
    )
    this.line(
      [
        [right, front, low],
        [right, front, high],
      ],
      'rgba(255,255,255,.18)',
    )
  }

  windows(panes: Panes): void {
    const { side, at, dark, bright } = panes
    layPanes(panes, (along, up, isLit) => {
      const colour = isLit ? bright : dark
      if (side === 'S') this.south(along, at, up, colour)
      else this.east(at, along, up, colour)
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
    const ridge = z + rise
    if (axis === 'u') {
      const middle = (back + front) / 2
      const [from, to] = [
        [left, middle, ridge],
        [right, middle, ridge],
      ] as const
      this.fill([[left, back, z], [right, back, z], to, from], rgbCss(shadeRgb(roof, 0.8)))
      this.fill([[left, front, z], [right, front, z], to, from], rgbCss(roof))
      this.fill([[right, back, z], [right, front, z], to], rgbCss(shadeRgb(wall, SHADED)))
      this.line([from, to], rgbCss(shadeRgb(roof, 1.25)))
      return
    }
    const middle = (left + right) / 2
    const [from, to] = [
      [middle, back, ridge],
      [middle, front, ridge],
    ] as const
    this.fill([[left, back, z], [left, front, z], to, from], rgbCss(shadeRgb(roof, 0.92)))
    this.fill([[right, back, z], [right, front, z], to, from], rgbCss(shadeRgb(roof, 0.72)))
    this.fill([[left, front, z], [right, front, z], to], rgbCss(wall))
    this.line([from, to], rgbCss(shadeRgb(roof, 1.2)))
  }

  hip([left, right]: Span, [back, front]: Span, z: number, rise: number, colour: Rgb): void {
    const top = [(left + right) / 2, (back + front) / 2, z + rise] as const
    this.fill([[left, back, z], [right, back, z], top], rgbCss(shadeRgb(colour, 0.8)))
    this.fill([[left, back, z], [left, front, z], top], rgbCss(shadeRgb(colour, 0.9)))
    this.fill([[left, front, z], [right, front, z], top], rgbCss(colour))
    this.fill([[right, back, z], [right, front, z], top], rgbCss(shadeRgb(colour, 0.7)))
  }

  cyl([u, v]: Spot2, radius: number, [low, high]: Span, colour: Rgb, top = shadeRgb(colour, 1.15)): void {
    const { paper } = this
    const x = this.X(u, v)
    const foot = this.Y(u, v, low)
    const head = this.Y(u, v, high)
    const wide = ROUND_W * radius
    const deep = ROUND_H * radius
    /** Paints the part of the cylinder's side between two angles. */
    const side = (from: number, to: number, fill: Rgb) =>
      fillPath(paper, rgbCss(fill), () => {
        paper.ellipse(x, foot, wide, deep, 0, from, to)
        paper.lineTo(x + wide * Math.cos(to), head)
        paper.lineTo(x + wide * Math.cos(from), head)
      })
    side(0, Math.PI, colour)
    side(0, Math.PI / 2, shadeRgb(colour, SHADED))
    oval(paper, x, head, wide, deep, rgbCss(top))
  }

  dome([u, v]: Spot2, radius: number, z: number, colour: Rgb): void {
    const { paper } = this
    const x = this.X(u, v)
    const y = this.Y(u, v, z)
    const wide = ROUND_W * radius
    fillPath(paper, rgbCss(colour), () => {
      paper.ellipse(x, y, wide, 0.85 * wide, 0, Math.PI, 2 * Math.PI)
      paper.ellipse(x, y, wide, 0.5 * wide, 0, 0, Math.PI)
    })
    fillPath(paper, rgbCss(shadeRgb(colour, 0.75)), () => {
      paper.ellipse(x, y, wide, 0.85 * wide, 0, 1.5 * Math.PI, 2 * Math.PI)
      paper.ellipse(x, y, wide, 0.5 * wide, 0, 0, Math.PI / 2)
    })
  }
}

/** A pen for a lot at the foot of a canvas, `h` tiles along v, with `lift` rows of pixels above it. */
export const penOnLot = (paper: CanvasRenderingContext2D, h: number, lift: number): CanvasIsoPen =>
  new CanvasIsoPen(paper, h * HALF_W, lift)

/** The size of the canvas for a lot of `w` by `h` tiles, with `lift` rows of pixels above it. */
export const lotSize = (w: number, h: number, lift: number) => [(w + h) * HALF_W, (w + h) * HALF_H + lift] as const
