// Everything that a fight leaves in the maze while it is open, as plain data. Views draw it; none of it is stored.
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

/** Keeps the last few: the newest takes the place of the oldest. */
export class Latest<Item> {
  readonly items: Item[] = []
  /** How many were ever added, including those that are gone. */
  made = 0

  constructor(readonly most: number) {}

  add(item: Item): void {
    this.items[this.made++ % this.most] = item
  }
}

export type ChargeKind = 'time' | 'prox' | 'land' | 'remote'
export type BurstKind = 'blast' | 'fire'

/** In flight; units and seconds. */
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

/** A charge that was laid, and waits. */
export interface MazeCharge extends Point {
  readonly kind: ChargeKind
  readonly sprite: string
  readonly tall: number
  age: number
}

export interface MazeBolt extends Moving {
  /** The bolt's speed; once it sticks, the direction in which it points. */
  readonly v: Moving
  /** The foe in whom the bolt sticks. The bolt then moves with him, and its place counts from his feet. */
  foe: MazeFoe | null
}

/** A short picture that shows its frames one after the other. */
export interface MazePuff extends Moving {
  readonly frames: readonly string[]
  tall: number
  readonly lasts: number
  readonly rise: number
  readonly grow: number
  /** In seconds; below 0, the puff has not begun. */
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
  /** When the shot was fired, as `Fight.time`. */
  readonly at: number
}

export interface Fight {
  /** The foes of the districts nearby and all who are after the player, the fallen included. */
  foes: readonly MazeFoe[]
  /**
   * All foes who have noticed the player. They may be anywhere, so they are no longer looked for in their districts.
   */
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
  /** Barrels that a blast has lit, and the seconds until they blow up. */
  readonly fuses: Map<MazeProp, number>
  /** Torches that a shot or a blast has put out. */
  readonly torchesOut: Set<TorchPlace>
  /** The light of the last blast. */
  readonly flash: Moving & { left: number }
  /** Seconds of play since the maze was opened. */
  time: number
  /** How much longer all foes stand still after a blow. */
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
