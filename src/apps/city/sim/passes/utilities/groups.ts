// Cells that touch form a group: lines and houses that share their power, roads that share their water.
import { NEIGHBORS } from '../../grid.ts'
import { CITY_CELLS } from '../../rules/map.ts'

const queue = new Uint16Array(CITY_CELLS)

/** The group that each cell belongs to, counted from 1; 0 for cells that are not set. */
export function groupCells(cells: Uint8Array): Uint16Array {
  const groups = new Uint16Array(cells.length)
  let group = 0
  for (let start = 0; start < cells.length; start++) {
    if (!cells[start] || groups[start]) continue
    groups[start] = ++group
    queue[0] = start
    for (let at = 0, end = 1; at < end; at++) {
      const first = (queue[at] ?? 0) * 4
      for (let side = first; side < first + 4; side++) {
        const next = NEIGHBORS[side] ?? -1
        if (next < 0 || !cells[next] || groups[next]) continue
        groups[next] = group
        queue[end++] = next
      }
    }
  }
  return groups
}
