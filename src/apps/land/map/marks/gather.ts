import { districtCell } from '#games/land/cells.ts'
import { type Camera, type MapSize, type Point, toScreen } from '../camera.ts'

/** The middle of a district on the screen. */
export function middleOf(camera: Camera, size: MapSize, height: number): Point {
  const { x, y } = districtCell(height)
  return toScreen(camera, size, x + 0.5, y + 0.5)
}

interface Margin {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

export const marginOf = (all: number): Margin => ({ left: all, top: all, right: all, bottom: all })

export const isInSight = ({ x, y }: Point, { width, height }: MapSize, margin: Margin): boolean =>
  x >= -margin.left && x <= width + margin.right && y >= -margin.top && y <= height + margin.bottom

export interface Group<Item> {
  readonly at: Point
  /** The first item of the group, and the items close to it. */
  readonly members: Item[]
}

/**
 * Groups items that are less than `reach` pixels apart, across and down. Each joins the first group that is close
 * enough.
 */
export function gather<Item>(
  items: readonly Item[],
  reach: number,
  placeOf: (item: Item) => Point | null,
): Group<Item>[] {
  const groups: Group<Item>[] = []
  for (const item of items) {
    const at = placeOf(item)
    if (!at) continue
    const near = groups.find((one) => Math.abs(one.at.x - at.x) < reach && Math.abs(one.at.y - at.y) < reach)
    if (near) near.members.push(item)
    else groups.push({ at, members: [item] })
  }
  return groups
}
