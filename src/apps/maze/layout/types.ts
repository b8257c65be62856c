// What a maze is made of: cells, rooms, and everything else that follows from the blocks, as plain data. What changes
// during play is kept by scenes, foes and runs.
import type { blockLoot } from '#games/draws/loot.ts'
import type { DistrictNature } from '#games/draws/variety.ts'
import type { Grid } from './ground/grid.ts'

/** What the maze needs to know about a district; the survey's records have all of it. */
export interface MazeDistrict extends DistrictNature {
  readonly height: number
  readonly txCount?: number
  readonly parcels?: number
  readonly elevation?: string
  readonly temperature?: string
  readonly moisture?: string
  readonly size?: number
  readonly miner?: string
}

export type PoolKind = 'lava' | 'water' | 'drop'
export type HurdleKind = 'rubble' | 'low-wall'
export type KeyColor = 'red' | 'blue' | 'yellow'
export type Hang = 'floor' | 'ceiling' | 'wall' | 'against'

export interface MazeCell {
  readonly wall: boolean
  /** The district that an open cell or a secret wall belongs to. */
  readonly district?: MazeDistrict
  /** Height of the floor: 0, 2.5 or 5. */
  readonly lift: number
  /** The doorway of a room that lies higher or lower than the way to it: stairs or a lift. */
  readonly ladder?: true
  readonly pool?: PoolKind
  /** The one cell of a drop that has a plank to walk over. */
  readonly bridge?: true
  readonly hurdle?: HurdleKind
  /** A wall that people can walk through. */
  readonly secret?: true
  /** The cell behind a secret wall. */
  readonly alcove?: true
}

/** (`x0`, `y0`) and (`x1`, `y1`) are corners of the room's wall. The inside begins one cell further in. */
export interface MazeRoom {
  readonly d: MazeDistrict
  readonly x0: number
  readonly y0: number
  readonly x1: number
  readonly y1: number
  /** Where players begin in the room. */
  readonly ox: number
  readonly oy: number
}

/** A place on a room's wall: the cell in front of it, and the step to the wall. */
export interface WallSpot {
  readonly gx: number
  readonly gy: number
  readonly dx: number
  readonly dy: number
}

/** Where something stands: the middle of its cell, or near it. */
interface Placed {
  /** Height of the district that the thing belongs to. */
  readonly height: number
  readonly x: number
  readonly z: number
  /** Height of the floor there. */
  readonly lift: number
}

export interface RisePlace {
  readonly key: number
  readonly height: number
  readonly kind: 'stairs' | 'lift'
  readonly low: number
  readonly high: number
  /** The step towards the high side. */
  readonly dx: number
  readonly dy: number
  readonly cx: number
  readonly cz: number
  /**
   * Set if the lift waits for a switch: the one that `opens` this height. Until that is pulled, the lift doesn't come
   * down for people who wait below.
   */
  readonly needs?: number
}

export interface DoorPlace extends Placed {
  readonly key: number
  readonly style: 'door' | 'gate'
  /** Whether the doorway is in a wall that runs from west to east. */
  readonly across: boolean
  /** The colour of the skull key that opens the door, and the district behind it. */
  readonly lock?: { readonly color: KeyColor; readonly opens: number }
  /** The district behind bars that a switch lifts. */
  readonly gated?: { readonly opens: number }
}

export interface TorchPlace extends Placed, WallSpot {
  readonly phase: 0 | 1
  /** Whether the torch is burnt out, as all torches are in dark districts. */
  readonly out: boolean
}

export interface PoolPlace extends Placed {
  readonly gx: number
  readonly gy: number
  readonly kind: PoolKind
  readonly bridge: boolean
  /** Whether people cross the pool from west to east. */
  readonly across: boolean
}

export interface HurdlePlace extends Placed {
  readonly key: number
  readonly kind: HurdleKind
  readonly across: boolean
}

export interface SecretPlace extends Placed {
  readonly key: number
  readonly egg: string
  /** The step from the alcove to the wall that hides it. */
  readonly dx: number
  readonly dy: number
}

/** Two cells of one district: somebody who steps on one lands on the other. */
export interface TeleportPlace {
  readonly height: number
  readonly room: number
  readonly end: number
}

export interface KeyPlace extends Placed {
  readonly opens: number
  readonly color: KeyColor
}

export interface SwitchPlace extends Placed, WallSpot {
  readonly opens: number
}

export interface BannerPlace extends Placed {
  readonly title: string
  readonly text: string
  /** Null if the room had no free wall left. */
  readonly spot: WallSpot | null
  /** How high the plaque hangs. */
  readonly high: number
  /** Colour of the pennant, for a known mining pool. */
  readonly cloth: string | null
  /** Whether pillars stand beside the plaque, as they do for milestones of the chain. */
  readonly pillar: boolean
}

export interface PropPlace extends Placed {
  readonly key: number
  readonly kind: 'barrel' | 'crate'
}

export interface DecorPlace extends Placed {
  readonly id: string
  readonly key: number
  readonly sprite: string
  readonly hang: Hang
  readonly tall: number
  readonly monument: boolean
  /** The wall that the decor hangs on or leans against; null if it stands free or hangs from the ceiling. */
  readonly spot: WallSpot | null
  /** The circle around the decor that players can't walk through; null if they can. */
  readonly solid: { readonly x: number; readonly z: number; readonly r: number } | null
}

export interface LootPlace extends Placed {
  readonly pickup: ReturnType<typeof blockLoot>[number]
}

export interface Maze {
  readonly grid: Grid
  /** In order of height. */
  readonly districts: readonly MazeDistrict[]
  /** By the height of their district, in order; some districts have none. */
  readonly rooms: ReadonlyMap<number, MazeRoom>
  /** The cells of the way from a district's room to the next, in order, without the doorways. */
  readonly corridors: ReadonlyMap<number, readonly number[]>
  /** All cells that belong to a district: its room, the way out of it, its halls, blind ends and alcove. */
  readonly cells: ReadonlyMap<number, readonly number[]>
  readonly rises: ReadonlyMap<number, RisePlace>
  readonly doors: ReadonlyMap<number, DoorPlace>
  readonly torches: readonly TorchPlace[]
  readonly pools: readonly PoolPlace[]
  readonly hurdles: ReadonlyMap<number, HurdlePlace>
  readonly secrets: readonly SecretPlace[]
  readonly teleports: readonly TeleportPlace[]
  readonly keys: readonly KeyPlace[]
  readonly switches: readonly SwitchPlace[]
  readonly banners: readonly BannerPlace[]
  readonly props: ReadonlyMap<number, PropPlace>
  readonly decor: readonly DecorPlace[]
  readonly loot: readonly LootPlace[]
  /** How many pairs of rooms got no way of their own: theirs may touch others, or is missing. */
  readonly windFailed: number
  /** How many pieces of decor found no place in their room. */
  readonly unplaced: number
  /** The free places on a room's walls that are left for pictures, in order. */
  readonly wallsLeft: (room: MazeRoom) => WallSpot[]
}
