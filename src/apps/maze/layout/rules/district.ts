// Decides how difficult a district is, and how its room looks: the size, the height of the floor, and how wet it is.
import type { MazeDistrict, PoolKind } from '../types.ts'

/** The version of the maze's layout. Places in the maze that were saved with another version are not valid any more. */
export const MAZE_LAYOUT = 'maze-1'

const within = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))

/** How strong the foes of a district are, from 0 (up to height 3) to 1 (from height 60). */
export const foeDifficulty = (height: number): number => within((Math.floor(height) - 3) / 57, 0, 1)

/** How difficult a district's layout is, from 0 (Genesis) to 1 (from height 80). */
export const layoutDifficulty = (height: number): number => within(height / 80, 0, 1)

/** Returns the number of transactions in the district's block, or else the number of its parcels; at least 1. */
export const districtActivity = ({ txCount, parcels }: MazeDistrict): number => Math.max(1, txCount ?? parcels ?? 1)

/** The value (0 to 15) of the hexadecimal digit at a place of the hash; anything else counts as 0. */
export const hexDigit = (hash: string | undefined, at: number): number =>
  Number.parseInt(hash?.charAt(at) ?? '', 16) || 0

export const MIN_ROOM_SIDE = 5

/**
 * Returns the width and height that a room should have, in cells, including its walls. They are odd numbers from 5 to
 * 23, and grow with the number of transactions. If there is less space, `roomPlacer` makes the room smaller.
 */
export function roomSize(district: MazeDistrict): { w: number; h: number } {
  // Count bits, because a logarithm may differ in its last digit from device to device.
  const doublings = 32 - Math.clz32(Math.ceil(Math.min(districtActivity(district), 1 << 30)) - 1)
  const middle = MIN_ROOM_SIDE + 2 * Math.min(8, doublings)
  const side = (digit: number) => Math.max(MIN_ROOM_SIDE, middle + 2 * ((hexDigit(district.hash, digit) % 3) - 1))
  return { w: side(2), h: side(5) }
}

/** Height of the room's floor: 0, 2.5 or 5. */
export function districtLift({ elevation = '' }: MazeDistrict): number {
  if (/alpine|peak|mountain/i.test(elevation)) return 5
  return /high|upland|hill/i.test(elevation) ? 2.5 : 0
}

export const isWetDistrict = ({ underwater, biome = '', terrain = '' }: MazeDistrict): boolean =>
  underwater === true || /ocean|seabed|swamp|wetland|mangrove|bog|marsh|frozen sea/i.test(`${biome} ${terrain}`)

const POOLS: readonly (readonly [RegExp, PoolKind])[] = [
  [/volcan|lava|magma|badlands/i, 'lava'],
  [/swamp|bog|marsh|wetland|mangrove/i, 'water'],
  [/alpine|peak|mountain|highland|glacial/i, 'drop'],
]

export function poolKindOf({ biome = '', terrain = '', elevation = '' }: MazeDistrict): PoolKind | null {
  const words = `${biome} ${terrain} ${elevation}`
  return POOLS.find(([land]) => land.test(words))?.[1] ?? null
}
