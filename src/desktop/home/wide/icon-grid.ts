// The grid on which the wide desktop lays out icons: apps in columns from the top left, sites in columns of their own.
import type { AppEntry } from '#apps/app.ts'
import type { Place, Places } from './places.ts'

const MARGIN = 8
/** The height of the headings over the columns. */
const HEAD = 22
/** The height to leave for the headings and for the space below the lowest icon. */
const FOOT = 40
const MOST_SLOTS = 600
/** Two icons cover each other if they are closer than this part of a cell in both directions. */
const NEAR = 0.75
/** Dragged icons come to rest on multiples of this many pixels. */
const SNAP = 8

type Group = AppEntry['group']

/** How far the columns of sites are to the right of the first column of apps. */
export const siteColumns = (cell: number): number => 2 * cell + 40

const rowsIn = (cell: number, height: number): number => Math.max(3, Math.floor((height - MARGIN - FOOT) / cell))

/** The top of the last icon in a column. */
export const lowestSlot = (cell: number, height: number): number => MARGIN + HEAD + (rowsIn(cell, height) - 1) * cell

/**
 * Returns a place in the columns of apps or sites. `index` counts from 0 in each group, and `height` is that of the
 * area for icons.
 */
export function gridSlot(group: Group, index: number, cell: number, height: number): Place {
  const rows = rowsIn(cell, height)
  return {
    x: MARGIN + Math.floor(index / rows) * cell + (group === 'site' ? siteColumns(cell) : 0),
    y: MARGIN + HEAD + (index % rows) * cell,
  }
}

export const areNear = (a: Place, b: Place, cell: number) =>
  Math.abs(a.x - b.x) < NEAR * cell && Math.abs(a.y - b.y) < NEAR * cell

/**
 * Finds places for the icons that have none. With `fresh`, an icon gets the place that belongs to its position among
 * the apps or the sites, if that is free. Otherwise, it gets the first free place.
 */
export function placeNewIcons(
  icons: readonly Pick<AppEntry, 'id' | 'group'>[],
  places: Places,
  cell: number,
  height: number,
  fresh: boolean,
): Places {
  const taken = icons.flatMap(({ id }) => places[id] ?? [])
  const isFree = (slot: Place) => !taken.some((place) => areNear(place, slot, cell))
  const freeSlot = (group: Group) => {
    for (let i = 0; i < MOST_SLOTS; i++) {
      const slot = gridSlot(group, i, cell, height)
      if (isFree(slot)) return slot
    }
    return gridSlot(group, 0, cell, height)
  }

  const counted = { app: 0, site: 0 }
  const placed: Record<string, Place> = {}
  for (const { id, group } of icons) {
    const index = counted[group]++
    if (places[id]) continue
    const own = gridSlot(group, index, cell, height)
    const place = fresh && isFree(own) ? own : freeSlot(group)
    taken.push(place)
    placed[id] = place
  }
  return placed
}

/** Returns the nearest place at which an icon of medium size is inside the area. */
export const clampPlace = ({ x, y }: Place, area: { width: number; height: number }): Place => ({
  x: Math.max(4, Math.min(x, area.width - 92)),
  y: Math.max(4, Math.min(y, area.height - 96)),
})

export const snapped = ({ x, y }: Place): Place => ({ x: Math.round(x / SNAP) * SNAP, y: Math.round(y / SNAP) * SNAP })
