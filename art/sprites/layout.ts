// Where each picture lies on its sheet. Some corners are fixed because other programs rely on them; the rest is packed
// around those.
import type { Picture } from '../solid/picture.ts'

export interface Rect {
  x: number
  y: number
  w: number
  h: number
}
type Corner = readonly [number, number]
export type Corners = Readonly<Record<string, Corner>>

const GAP = 2

/** A stretch of a sheet's rows, and which pictures lie in it. */
export interface Shelf {
  from: number
  to: number
  holds: (name: string) => boolean
}

/** Finds a place for each picture, the tallest first, in the first gap from the top of its shelf. */
export function packed(
  pictures: ReadonlyMap<string, Picture>,
  fixed: Corners,
  width: number,
  shelves: readonly Shelf[],
) {
  const placed = new Map<string, Rect>()
  for (const [name, [x, y]] of Object.entries(fixed)) placed.set(name, { x, y, ...sizeOf(pictures, name) })
  const others = [...pictures.keys()].filter((name) => !fixed[name])
  const size = (name: string) => sizeOf(pictures, name)
  for (const name of others.sort((a, b) => size(b).h - size(a).h || size(b).w - size(a).w)) {
    const spot = shelves
      .filter(({ holds }) => holds(name))
      .map((shelf) => freeSpot([...placed.values()], size(name), width, shelf))
      .find(Boolean)
    if (!spot) throw new Error(`The sheet has no room for ${name}.`)
    placed.set(name, spot)
  }
  return placed
}

function sizeOf(pictures: ReadonlyMap<string, Picture>, name: string) {
  const picture = pictures.get(name)
  if (!picture) throw new Error(`There is no picture "${name}".`)
  return { w: picture.w, h: picture.h }
}

function freeSpot(placed: readonly Rect[], { w, h }: { w: number; h: number }, width: number, { from, to }: Shelf) {
  const floors = [from + 1, ...placed.map((other) => other.y + other.h + GAP)]
    .filter((y) => y > from && y + h < to)
    .sort((a, b) => a - b)
  for (const y of floors) {
    let x = 1
    const beside = placed.filter((other) => other.y < y + h + GAP && other.y + other.h + GAP > y)
    for (const other of beside.sort((a, b) => a.x - b.x))
      if (x + w + GAP > other.x) x = Math.max(x, other.x + other.w + GAP)
    if (x + w <= width) return { x, y, w, h }
  }
}

/** A row of pictures from a corner on, side by side. */
export function inRow(pictures: ReadonlyMap<string, Picture>, names: readonly string[], x: number, y: number) {
  let left = x
  return names.map((name): [string, Rect] => {
    const size = sizeOf(pictures, name)
    const rect = { x: left, y, ...size }
    left += size.w + GAP
    return [name, rect]
  })
}
