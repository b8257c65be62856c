// The state of all fights since the maze was opened. None of it is stored.
import type { MazeFoe } from '../foes/foe.ts'
import type { TorchPlace } from '../layout/types.ts'
import type { MazeProp } from '../world.ts'

export interface Point {
  readonly x: number
  readonly y: number
  readonly z: number
}

interface Moving {
  x: number
  y: number
  z: number
}

/** A list that keeps only the latest items. When it is full, a new item replaces the oldest one. */
export class Latest<Item> {
  readonly items: Item[] = []
  /** How many items have been added so far, including those that were replaced. */
  made = 0

  constructor(readonly most: number) {}

  add(item: Item): void {
    this.items[this.made++ % this.most] = item
  }
}

export type ChargeKind = 'time' | 'prox' | 'land' | 'remote'
export type BurstKind = 'blast' | 'fire'

/** Something that was thrown or launched, and is still in the air. Lengths are in units, times in seconds. */
export interface MazeMissile extends Moving {
  readonly sprite: string
  readonly tall: number
  readonly v: Moving
  /** How strongly the missile is pulled down, in units per second squared; 0 for a rocket, which flies straight. */
  readonly fall: number
  readonly ends: BurstKind | 'spear' | 'bang' | ChargeKind
  left: number
  /** Thrown by a foe. */
  readonly isFoes?: boolean
}

/** A bomb or a mine that lies somewhere, waiting to explode. */
export interface MazeCharge extends Point {
  readonly kind: ChargeKind
  readonly sprite: string
  readonly tall: number
  age: number
}

export interface MazeBolt extends Moving {
  /** The bolt's speed. When the bolt has hit something, this is the direction that it points in. */
  readonly v: Moving
  /**
   * The foe that the bolt has hit; null if there is none. The bolt moves with the foe, and its position is relative to
   * the foe's feet.
   */
  foe: MazeFoe | null
}

/** A short animation, such as smoke or sparks. */
export interface MazePuff extends Moving {
  readonly frames: readonly string[]
  tall: number
  readonly lasts: number
  readonly rise: number
  readonly grow: number
  /** The age in seconds. Below 0, the animation has not begun yet. */
  age: number
}

export interface BloodStain extends Point {
  readonly size: number
  readonly sprite: 'blood-1' | 'blood-2'
  readonly turn: number
}

export interface BulletHole extends Point {
  readonly normal: Point
  readonly turn: number
}

interface ShotTrace {
  readonly from: Point
  readonly to: Point
  readonly kind: 'gun' | 'foe' | 'laser'
  /** The time of the shot, on the clock of `Fight.time`. */
  readonly at: number
}

export interface Fight {
  /** The foes in visible and nearby districts, including dead ones, and all foes who are after the player. */
  foes: readonly MazeFoe[]
  /** All foes who have noticed the player, wherever they are. */
  readonly roused: Set<MazeFoe>
  readonly missiles: MazeMissile[]
  readonly charges: MazeCharge[]
  /** Spears that stay where they landed. */
  readonly spears: Point[]
  readonly flying: MazeBolt[]
  readonly stuck: Latest<MazeBolt>
  readonly puffs: MazePuff[]
  readonly stains: Latest<BloodStain>
  readonly holes: Latest<BulletHole>
  readonly traces: Latest<ShotTrace>
  /** Barrels that an explosion or a fire has lit, and the seconds until they blow up. */
  readonly fuses: Map<MazeProp, number>
  /** Torches that a shot, an explosion or a fire has put out. */
  readonly torchesOut: Set<TorchPlace>
  /** Where the last explosion or fire began, and how many seconds its light still lasts. */
  readonly flash: Moving & { left: number }
  /** Seconds of play since the maze was opened. */
  time: number
  /** Seconds left in which no foe moves, because one of them was just hit. */
  stopped: number
  stoppedAt: number
  hits: number
}

export const newFight = (): Fight => ({
  foes: [],
  roused: new Set(),
  missiles: [],
  charges: [],
  spears: [],
  flying: [],
  stuck: new Latest(80),
  puffs: [],
  stains: new Latest(120),
  holes: new Latest(200),
  traces: new Latest(40),
  fuses: new Map(),
  torchesOut: new Set(),
  flash: { x: 0, y: 0, z: 0, left: 0 },
  time: 0,
  stopped: 0,
  stoppedAt: -1,
  hits: 0,
})
