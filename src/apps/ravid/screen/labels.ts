// Puts the names of the houses in place while the city is seen from above.
import { type Camera, Vector3 } from 'three'
import type { OasisLayout } from '../layout/layout.ts'

/** About how wide a name is, in pixels. */
const wide = (name: string): number => 30 + 7 * name.length
const HIGH = 24
const ARENA_WIDE = 100
/** How far two names may overlap, across and down. */
const OVERLAP = { x: 6, y: 4 }

interface Label {
  /** The index of the name's button. */
  readonly at: number
  readonly over: Vector3
  readonly width: number
  /** The name's position on the screen in pixels, and the distance of its house. */
  x: number
  y: number
  depth: number
}

/** Places the names of the houses on the screen. This happens in every frame, so it reuses its objects. */
export class HouseNames {
  private readonly labels: Label[]
  private readonly placed: Label[] = []
  private readonly spot = new Vector3()

  constructor({ buildings, arena }: OasisLayout) {
    const label = (at: number, width: number, ...over: [x: number, y: number, z: number]): Label => ({
      at,
      width,
      over: new Vector3(...over),
      x: 0,
      y: 0,
      depth: 0,
    })
    this.labels = [
      ...buildings.map(({ cx, cz, h, lot, app }, at) => label(at, wide(app.name), cx, lot ? 4 : h + 3, cz)),
      label(buildings.length, ARENA_WIDE, arena.x, arena.h + 3, arena.z),
    ]
  }

  /**
   * `box` contains a button for each house, in the order of the plan, and then one for the arena. Where names overlap,
   * only the nearest house's name is shown.
   */
  place(box: HTMLElement, camera: Camera): void {
    const { labels, placed, spot } = this
    box.hidden = false
    const { clientWidth, clientHeight } = box
    for (const label of labels) {
      spot.copy(label.over).project(camera)
      const isSeen = spot.z <= 1 && Math.abs(spot.x) <= 1.1 && Math.abs(spot.y) <= 1.1
      label.x = ((spot.x + 1) / 2) * clientWidth
      label.y = ((1 - spot.y) / 2) * clientHeight
      label.depth = isSeen ? spot.z : Number.POSITIVE_INFINITY
    }
    labels.sort((a, b) => a.depth - b.depth)
    placed.length = 0
    for (const label of labels) {
      const button = box.children[label.at]
      if (!(button instanceof HTMLElement)) continue
      const isShown = label.depth <= 1 && this.isFree(label)
      button.style.visibility = isShown ? 'visible' : 'hidden'
      if (!isShown) continue
      placed.push(label)
      button.style.transform = `translate(${label.x.toFixed(1)}px, ${label.y.toFixed(1)}px) translate(-50%, -100%)`
      button.style.zIndex = String(1000 - Math.round(900 * label.depth))
    }
  }

  private isFree({ x, y, width }: Label): boolean {
    for (const other of this.placed)
      if (Math.abs(other.x - x) < (other.width + width) / 2 - OVERLAP.x && Math.abs(other.y - y) < HIGH - OVERLAP.y)
        return false
    return true
  }
}
