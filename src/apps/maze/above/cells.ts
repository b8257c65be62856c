// Describes how a cell of the maze looks from above.
import { isDarkDistrict } from '#games/draws/variety.ts'
import { cellKey } from '../layout/ground/grid.ts'
import type { DoorPlace, MazeDistrict, PoolKind } from '../layout/types.ts'
import { topFloorTile } from '../scene/look.ts'
import type { MazeWorld } from '../world.ts'

type DoorLook = 'red' | 'blue' | 'yellow' | 'bars' | 'wood'
export type WallStyle = 'stone' | 'dirt' | 'moss' | 'dark'

export interface Cell {
  /** Whether this is a wall, or a door that is drawn as shut. */
  readonly blocks: boolean
  readonly door: DoorLook | null
  readonly isSecret: boolean
  readonly pool: PoolKind | null
  /**
   * Which way the plank over a pool leads: "across" from west to east, "down" from north to south. Null without a
   * plank.
   */
  readonly plank: 'across' | 'down' | null
  readonly floor: string
}

/** A door that is at least this far open (0 to 1) is drawn as open. */
export const OPEN = 0.8

const lookOf = ({ lock, gated }: DoorPlace): DoorLook => lock?.color ?? (gated ? 'bars' : 'wood')

export function cellOf({ maze, ground }: Pick<MazeWorld, 'maze' | 'ground'>, gx: number, gy: number): Cell {
  const { grid, doors } = maze
  const { wall, secret = false, pool = null, bridge, district } = grid.at(gx, gy)
  const key = cellKey(gx, gy)
  const door = doors.get(key)
  const isAcross = !grid.at(gx - 1, gy).pool && !grid.at(gx + 1, gy).pool
  return {
    blocks: wall || ground.doorAt(key) < OPEN,
    door: door && !wall ? lookOf(door) : null,
    isSecret: wall && secret,
    pool,
    plank: bridge ? (isAcross ? 'across' : 'down') : null,
    floor: district ? topFloorTile(district) : 'floor-stone',
  }
}

export function styleOf(district: MazeDistrict | undefined): WallStyle {
  if (!district) return 'stone'
  if (isDarkDistrict(district)) return 'dark'
  const floor = topFloorTile(district)
  if (/sand|dirt|badland|savanna|desert|dune/.test(floor)) return 'dirt'
  return /grass|flower|moss|swamp|bog|forest|jungle|marsh|wetland|mangrove/.test(floor) ? 'moss' : 'stone'
}
