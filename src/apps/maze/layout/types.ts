// The data that describes a maze. All of it follows from the blocks, and does not change while people play.
import type { blockLoot } from '#games/draws/loot.ts'
import type { DistrictNature } from '#games/draws/variety.ts'
import type { Grid } from './ground/grid.ts'

/** The fields of a district's record that the maze uses. */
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
  /** Set if this is a doorway between two floors of different height, with stairs or a lift. */
  readonly ladder?: true
  readonly pool?: PoolKind
  /** Set for the cell of a pit that has a plank over it. */
  readonly bridge?: true
  readonly hurdle?: HurdleKind
  /** A wall that people can walk through. */
  readonly secret?: true
  /** The cell behind a secret wall. */
  readonly alcove?: true
}

/** A room, including its walls. (`x0`, `y0`) and (`x1`, `y1`) are two opposite corners. */
export interface MazeRoom {
  readonly d: MazeDistrict
  readonly x0: number
  readonly y0: number
  readonly x1: number
  readonly y1: number
  /** The cell where players start in this room. */
  readonly ox: number
  readonly oy: number
}

/** A place on a room's wall: the cell in front of it, and the step from there to the wall. */
export interface WallSpot {
  readonly gx: number
  readonly gy: number
  readonly dx: number
  readonly dy: number
}

/** The position of a thing. */
interface Placed {
  /** The height of the thing's district. */
  readonly height: number
  readonly x: number
  readonly z: number
  /** The height of the floor at this position. */
  readonly lift: number
}

export interface RisePlace {
  readonly key: number
  readonly height: number
  readonly kind: 'stairs' | 'lift'
  readonly low: number
  readonly high: number
  /** The step to the higher side. */
  readonly dx: number
  readonly dy: number
  readonly cx: number
  readonly cz: number
  /**
   * Set if people from other districts can't use the lift before a switch is pulled. This is the height of the district
   * that the switch opens.
   */
  readonly needs?: number
}

export interface DoorPlace extends Placed {
  readonly key: number
  readonly style: 'door' | 'gate'
  /** Whether the doorway is in a wall that runs from west to east. */
  readonly across: boolean
  /** The colour of the key that opens the door, and the height of the district behind it. */
  readonly lock?: { readonly color: KeyColor; readonly opens: number }
  /** Set if the door has bars that a switch opens: the height of the district behind it. */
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
  /** The step from the secret place to the wall that hides it. */
  readonly dx: number
  readonly dy: number
}

/** A teleporter with two ends in the same district. Whoever steps on one end comes out at the other. */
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
  /** The place on the wall; null if there was none free. */
  readonly spot: WallSpot | null
  /** How high the plaque hangs. */
  readonly high: number
  /** The colour of the flag, if the miner is a known mining pool. */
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
  /** The place on the wall where the decor hangs or leans; null if it stands free or hangs from the ceiling. */
  readonly spot: WallSpot | null
  /** The circle that players can't enter; null if they can walk through the decor. */
  readonly solid: { readonly x: number; readonly z: number; readonly r: number } | null
}

export interface LootPlace extends Placed {
  readonly pickup: ReturnType<typeof blockLoot>[number]
}

export interface Maze {
  readonly grid: Grid
  /** The districts of the maze, sorted by height. */
  readonly districts: readonly MazeDistrict[]
  /** The rooms by the height of their district. Some districts have none. */
  readonly rooms: ReadonlyMap<number, MazeRoom>
  /** For each district: the cells of the corridor to the next room, in order and without the doorways. */
  readonly corridors: ReadonlyMap<number, readonly number[]>
  /** For each district: all of its cells, including corridors, dead ends and secret places. */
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
  /** For how many corridors the first search failed. They may be long, touch other corridors, or be missing. */
  readonly windFailed: number
  /** How many pieces of decor found no place in their room. */
  readonly unplaced: number
  /** Returns the places on a room's walls where the maze itself has hung nothing, so that pictures can hang there. */
  readonly wallsLeft: (room: MazeRoom) => WallSpot[]
}
