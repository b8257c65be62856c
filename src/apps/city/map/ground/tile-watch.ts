// Finds the parts of the ground that look different from before, by comparing what each tile holds.
import { CITY_CELLS, CITY_W, DIRTY_CHUNK } from '../../sim/rules/map.ts'
import { ZONE_LANDFILL } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'
import { onMap } from '../projection.ts'
import { CHUNKS } from './chunks.ts'
import { fillStage } from './tile-pictures.ts'

type Tiles = Pick<CityState, 'terrain' | 'zone' | 'road' | 'wire' | 'bld' | 'fill'>

const AROUND = [
  [0, 0],
  [0, -1],
  [1, 0],
  [0, 1],
  [-1, 0],
] as const

/**
 * Marks the chunks of a tile and of its neighbours, whose roads, shores and power lines may look different now, too.
 */
function flagAround(flags: Uint8Array, cell: number): void {
  const x = cell % CITY_W
  const y = Math.floor(cell / CITY_W)
  for (const [dx, dy] of AROUND)
    if (onMap(x + dx, y + dy))
      flags[Math.floor((y + dy) / DIRTY_CHUNK) * (CITY_W / DIRTY_CHUNK) + Math.floor((x + dx) / DIRTY_CHUNK)] = 1
}

export class TileWatch {
  private prev: Tiles | null = null

  /** Forgets what the tiles held, so that everything counts as new. */
  reset(): void {
    this.prev = null
  }

  /** Returns a flag for each chunk, 1 if it may look different; null when no tile has changed. */
  changes(state: Tiles): Uint8Array | null {
    const { prev } = this
    const { terrain, zone, road, wire, bld, fill } = state
    const copy = { terrain, zone, road, wire, bld, fill }
    if (!prev) {
      this.prev = structuredClone(copy)
      return new Uint8Array(CHUNKS).fill(1)
    }
    let flags: Uint8Array | null = null
    for (let cell = 0; cell < CITY_CELLS; cell++) {
      const isSame =
        terrain[cell] === prev.terrain[cell] &&
        zone[cell] === prev.zone[cell] &&
        road[cell] === prev.road[cell] &&
        wire[cell] === prev.wire[cell] &&
        bld[cell] === prev.bld[cell] &&
        (zone[cell] !== ZONE_LANDFILL || fillStage(fill[cell] ?? 0) === fillStage(prev.fill[cell] ?? 0))
      if (isSame) continue
      flags ??= new Uint8Array(CHUNKS)
      flagAround(flags, cell)
    }
    if (flags) this.prev = structuredClone(copy)
    return flags
  }
}

/** Also flags the chunks of all tiles that differ between `before` and `now`, and of their neighbours. */
export function flagDifferences(flags: Uint8Array, before: Uint8Array, now: Uint8Array): void {
  for (let cell = 0; cell < CITY_CELLS; cell++) if (before[cell] !== now[cell]) flagAround(flags, cell)
}
