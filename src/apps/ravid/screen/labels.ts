// Where the names of the houses stand over the city that is seen from above.
import { type Camera, Vector3 } from 'three'
import type { OasisLayout } from '../layout/layout.ts'

/** About how wide a name is, in pixels. */
const wide = (name: string): number => 30 + 7 * name.length
const HIGH = 24
const ARENA_WIDE = 100
/** So much two may overlap, across and down. */
const OVERLAP = { x: 6, y: 4 }

export const hideLabels = (labels: HTMLElement): void => {
  labels.hidden = true
}

/** `labels` holds a button for each house, in the layout's order, and one for the arena. The nearest have their way. */
export function placeLabels(labels: HTMLElement, { buildings, arena }: OasisLayout, camera: Camera): void {
  labels.hidden = false
  const { clientWidth, clientHeight } = labels
  const spots = [
    ...buildings.map(({ cx, cz, h, lot, app }) => ({ x: cx, y: lot ? 4 : h + 3, z: cz, width: wide(app.name) })),
    { x: arena.x, y: arena.h + 3, z: arena.z, width: ARENA_WIDE },
  ]
  const seen = spots.map(({ x, y, z, width }, at) => {
    const spot = new Vector3(x, y, z).project(camera)
    const isIn = spot.z <= 1 && Math.abs(spot.x) <= 1.1 && Math.abs(spot.y) <= 1.1
    const [px, py] = [((spot.x + 1) / 2) * clientWidth, ((1 - spot.y) / 2) * clientHeight]
    return { at, isIn, px, py, width, depth: spot.z }
  })
  const placed: typeof seen = []
  for (const one of seen.toSorted((a, b) => a.depth - b.depth)) {
    const button = labels.children[one.at]
    if (!(button instanceof HTMLElement)) continue
    const isFree = placed.every(
      ({ px, py, width }) =>
        Math.abs(px - one.px) >= (width + one.width) / 2 - OVERLAP.x || Math.abs(py - one.py) >= HIGH - OVERLAP.y,
    )
    const isShown = one.isIn && isFree
    button.style.visibility = isShown ? 'visible' : 'hidden'
    if (!isShown) continue
    placed.push(one)
    button.style.transform = `translate(${one.px.toFixed(1)}px, ${one.py.toFixed(1)}px) translate(-50%, -100%)`
    button.style.zIndex = String(1000 - Math.round(900 * one.depth))
  }
}
