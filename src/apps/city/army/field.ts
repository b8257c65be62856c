// The types of a battle: its field, its buildings and troops, their orders, and the result.
import type { PlotBuildingKind } from '../sim/army/plot-buildings.ts'
import type { Era } from '../sim/rules/calendar.ts'
import type { TroopKind } from '../sim/rules/troops.ts'
import type { Army } from '../sim/state.ts'

export type Edge = 'n' | 's' | 'e' | 'w'

interface Fire {
  /** Tiles. */
  range: number
  damage: number
  /** Steps between two shots. */
  every: number
}

/** A building on the field. Values that are left out are the usual ones for its kind. Null means none. */
export interface BattleSite {
  id: number
  kind: PlotBuildingKind
  x: number
  y: number
  w?: number
  h?: number
  hp?: number
  armor?: number
  shoots?: Fire | null
  garrison?: Army | null
  /** The garrison stands within this many tiles around the building; 3 if left out. */
  ring?: number
}

export interface BattleField {
  parcel: string
  w: number
  h: number
  /** 0 for open ground. */
  ground: Uint8Array
  buildings: readonly BattleSite[]
  /** The open tiles along each edge, counted from the edge's west or north end. */
  entries: Readonly<Record<Edge, readonly number[]>>
  /** The defenders' era. */
  era: Era
}

/**
 * A building in battle. Buildings and troops share one row of ids, from 1 on: first all buildings, then the garrisons,
 * then the raiders.
 */
export interface BattleBuilding {
  readonly id: number
  readonly kind: PlotBuildingKind
  readonly tx: number
  readonly ty: number
  readonly w: number
  readonly h: number
  hp: number
  /** Steps until the building may shoot again. */
  cd: number
  /** The step in which the building fell; -1 while it stands. */
  fallen: number
  readonly armor: number
  readonly shoots: Fire | null
  readonly garrison: Army | null
  readonly ring: number
}

export const RAIDERS = 0
export const DEFENDERS = 1

export interface BattleUnit {
  readonly id: number
  readonly team: typeof RAIDERS | typeof DEFENDERS
  readonly kind: TroopKind
  readonly era: Era
  x: number
  y: number
  hp: number
  cd: number
  order: UnitOrder | null
  /** The id of the troop or building to attack; 0 for none. */
  target: number
  /** A defender's post; null for raiders. */
  readonly home: { readonly x: number; readonly y: number } | null
  /** 0 south, 1 west, 2 north, 3 east. */
  face: number
  /** The step in which the troop last struck or fired; below 0 if it has not done so yet. */
  swung: number
  moving: boolean
}

export interface UnitOrder {
  k: 'move' | 'amove' | 'attack'
  x: number
  y: number
  target: number
}

/**
 * An order that the player gives to some of the raiders. "amove" sends them to a place, and lets them fight on the way.
 */
export type BattleCommand = { t: number; ids: readonly number[] } & (
  | { k: 'move' | 'amove'; x: number; y: number }
  | { k: 'attack'; target: number }
  | { k: 'stop' }
)

/** A shot or a blow, for drawing only. */
export interface Shot {
  fx: number
  fy: number
  tx: number
  ty: number
  arrow: boolean
  t: number
}

export interface BattleResult {
  winner: 'raider' | 'defender'
  /** Steps. */
  ticks: number
  hash: string
  seatHp: number
  raidersLeft: number
  defendersLeft: number
}
