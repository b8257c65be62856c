// Things that are painted flat over a building's picture, from benches to cooling towers.
import type { CanvasIsoPen } from '../pen/canvas-pen.ts'
import type { Spot2 } from '../pen/iso-pen.ts'
import { bar, disc, fillPath, mound, oval, stroke } from '../pen/shapes.ts'
import { treeSpots } from './tree-spots.ts'

/**
 * There are two ways to paint here. Most things find one point on the canvas with `at` and are
 * then sized in pixels, so they do not grow with the lot. The paths and the red cross go through
 * the pen in lot coordinates and so lie flat on the ground or roof.
 */
export class LotPaper {
  constructor(
    private readonly lot: CanvasIsoPen,
    private readonly w: number,
    private readonly h: number,
  ) {}

  private at([u, v]: Spot2, z = 0) {
    return { pen: this.lot.paper, x: this.lot.X(u, v), y: this.lot.Y(u, v, z) }
  }

  trees(count: number): void {
    // Sorting by u + v paints far trees first, so that nearer crowns cover them. The list is made
    // anew for each call, so sorting it in place disturbs nobody else.
    for (const { u, v } of treeSpots(this.w, this.h, count).sort((a, b) => a.u + a.v - b.u - b.v)) {
      const { pen, x, y } = this.at([u, v])
      bar(pen, x - 1, y - 9, 2, 9, '#5a3f26')
      disc(pen, x + 1, y - 13, 7, '#2e6227')
      disc(pen, x - 1, y - 14, 6.5, '#3f7d34')
      disc(pen, x - 3, y - 16, 2.5, '#5c9a45')
    }
  }

  bench(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    bar(pen, x - 4, y - 3, 8, 2, '#6b4a2a')
  }

  /**
   * `k` scales both ovals: at 1 the water is 32 by 15 inside a bank of 36 by 18.
   */
  pond(spot: Spot2, k: number): void {
    const { pen, x, y } = this.at(spot)
    oval(pen, x, y, 36 * k, 18 * k, '#c9b98a')
    oval(pen, x, y, 32 * k, 15 * k, '#3f7aab')
  }

  paths(): void {
    const { lot, w, h } = this
    lot.line(
      [
        [0, h / 2],
        [w, h / 2],
      ],
      '#d8cbb0',
      3,
    )
    lot.line(
      [
        [w / 2, 0],
        [w / 2, h],
      ],
      '#d8cbb0',
      3,
    )
  }

  fountain(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    oval(pen, x, y, 16, 8, '#bdb6a8')
    oval(pen, x, y - 1, 13, 6, '#5f9ad0')
    bar(pen, x - 1, y - 9, 2, 8, '#e8f4fb')
  }

  coalHeap(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    mound(pen, x, y, 18, 9, 6, '#262422')
  }

  /** A cross that lies on a roof. */
  redCross([u, v]: Spot2, z: number): void {
    // These are half lengths. Two bars of 0.4 by 0.12 tiles cross at the middle.
    for (const [a, b] of [
      [0.2, 0.06],
      [0.06, 0.2],
    ] as const) {
      const corners = [
        [u - a, v - b, z],
        [u + a, v - b, z],
        [u + a, v + b, z],
        [u - a, v + b, z],
      ] as const
      this.lot.fill(corners, '#d63c3c')
    }
  }

  coolingTower(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    const top = y - 56
    // The waist is a control point 33.6 pixels up. It pulls the sides inwards but the curve does
    // not pass through it.
    const waist = y - 0.6 * 56
    // The right edge is shared by the body and its shaded part, so both end on the same curve. It
    // continues from wherever the path stands, so `moveTo` has to come first.
    const right = () => {
      pen.lineTo(x + 15, top)
      pen.quadraticCurveTo(x + 10, waist, x + 24, y)
    }
    fillPath(pen, '#d6d3cc', () => {
      pen.moveTo(x - 24, y)
      pen.quadraticCurveTo(x - 10, waist, x - 15, top)
      right()
    })
    fillPath(pen, '#b8b5ae', () => {
      pen.moveTo(x + 2, top)
      right()
      pen.lineTo(x + 2, y)
    })
    // The mouth comes last, to cover the flat top edges of both shapes.
    oval(pen, x, top, 15, 6, '#8f8c86')
  }

  windmill(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    const hub = y - 60
    bar(pen, x - 1.5, hub, 3, 60, '#eef0f2')
    // The blades are a third of a turn apart, in radians. As y grows downwards, -1.57 points
    // straight up, and that tip is 60 + 16 = 76 pixels above the ground.
    for (const turn of [-1.57, 0.52, 2.62])
      stroke(pen, '#f8f8f8', 2.5, () => {
        pen.moveTo(x, hub)
        pen.lineTo(x + 16 * Math.cos(turn), hub + 16 * Math.sin(turn))
      })
  }

  /** Three legs, 30 pixels high. */
  legs(spot: Spot2): void {
    const { pen, x, y } = this.at(spot)
    // Each row gives a leg's foot and its top, from the spot. The middle leg's foot is 3 pixels
    // lower, which makes it look nearer.
    for (const [from, foot, to] of [
      [-8, 0, -5],
      [8, 0, 5],
      [0, 3, 0],
    ] as const)
      stroke(pen, '#6a6e72', 1.5, () => {
        pen.moveTo(x + from, y + foot)
        pen.lineTo(x + to, y - 30)
      })
  }

  bronze(spot: Spot2, z: number): void {
    const { pen, x, y } = this.at(spot, z)
    bar(pen, x - 2, y - 14, 4, 14, '#4f7a6a')
    bar(pen, x - 1.5, y - 17, 3, 3, '#4f7a6a')
  }

  /** A stadium's rows of seats, around a pitch. */
  bowl(spot: Spot2): void {
    // Each oval covers the middle of the one before, so the order from large to small leaves two
    // rings around the pitch.
    for (const [z, rx, ry, colour] of [
      [10, 100, 50, '#9a9ca0'],
      [16, 92, 44, '#6a6c70'],
      [14, 66, 30, '#5c9a40'],
    ] as const) {
      const { pen, x, y } = this.at(spot, z)
      oval(pen, x, y, rx, ry, colour)
    }
  }

  shells(spot: Spot2, z: number): void {
    const { pen, x, y } = this.at(spot, z)
    mound(pen, x, y, 60, 30, 0, '#f4f2ec')
    mound(pen, x + 20, y, 40, 22, 0, '#d8d6cf')
  }
}
