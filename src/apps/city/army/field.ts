// What a battle is fought on, and who takes part in it.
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

/** A building on the field. What is left out here follows from its kind. */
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
  /** How many rings of tiles around it the garrison may take. */
  ring?: number
}

export interface BattleField {
  parcel: string
  w: number
  h: number
  /** 0 for open ground. */
  ground: Uint8Array
  buildings: readonly BattleSite[]
  /** The open tiles along each edge. */
  entries: Readonly<Record<Edge, readonly number[]>>
  /** The defenders' era. */
  era: Era
}

/** Buildings and troops share their ids, from 1 on: first all buildings, then the garrisons, then the raiders. */
export interface BattleBuilding {
  readonly id: number
  readonly kind: PlotBuildingKind
  readonly tx: number
  readonly ty: number
  readonly w: number
  readonly h: number
  hp: number
  /** Steps until it may shoot again. */
  cd: number
  /** The step it fell at; -1 while it stands. */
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
  /** The id of a troop or building; 0 for none. */
  target: number
  /** A defender's post; null for raiders. */
  readonly home: { readonly x: number; readonly y: number } | null
  /** 0 south, 1 west, 2 north, 3 east. */
  face: number
  /** The step of its last blow. */
  swung: number
  moving: boolean
}

export interface UnitOrder {
  k: 'move' | 'amove' | 'attack'
  x: number
  y: number
  target: number
}

/** An order from the raider's player to some troops. "amove" means: go there, and fight on the way. */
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
