// What the pieces of an open maze share: the walker, foes, shots, runs and views all take a `MazeWorld`. The layout in
// it is plain data (layout/types.ts).
import type { PerspectiveCamera, Scene } from 'three'
import type { Carry } from '#games/arms/carry.ts'
import type { BoostId } from '#games/arms/supplies.ts'
import type { FaceState } from '#games/first-person/bar/face.ts'
import type { SoundName } from '#games/sound/sound-files.ts'
import type { KeyColor, KeyPlace, LootPlace, Maze, PropPlace } from './layout/types.ts'
import type { Skull } from './others/skulls.ts'
import type { Hanging } from './others/walls/hanging.ts'
import type { MazeLife, MazeRun } from './runs/run.ts'
import type { Fight } from './shots/fight.ts'

/** Units and seconds; a cell is 10 wide. A yaw of 0 looks to the north, -z. */
export interface MazePlayer {
  x: number
  z: number
  /** Height of the eyes in the world. */
  y: number
  yaw: number
  pitch: number
  /** Height of the feet above the floor, and their speed upwards: 0 on the ground. */
  h: number
  up: number
  /** Height of the floor under the feet. */
  floor: number
  vx: number
  vz: number
  /** True for a player who has just come in, until they walk or fire. No foe wakes at the sight of them before that. */
  isNew: boolean
  isRunning: boolean
  isCrouching: boolean
  isWading: boolean
  /** Seconds left of dying; 0 while the player is alive. */
  dying: number
  /** Seconds left in which the player can't walk. */
  stunned: number
  /** 0 to 1: how much the view shakes. */
  shake: number
  /** 0 to 0.75: how red the view is. */
  hurt: number
  /** How far the recoil of a shot, or a blast, has pushed the view up, in radians. */
  recoil: number
}

/** Where a weapon points from, and in which direction. */
export type MazeAim = Pick<MazePlayer, 'x' | 'y' | 'z' | 'yaw' | 'pitch'>

/** A barrel or a crate. */
export interface MazeProp extends PropPlace {
  readonly tall: number
  readonly r: number
  hits: number
  gone: boolean
}

/** Something to take: loot, or a skull key. */
export interface MazeItem {
  /** The district where it lies. */
  readonly height: number
  readonly x: number
  readonly z: number
  readonly lift: number
  readonly pickup: LootPlace['pickup'] | null
  readonly key: KeyPlace | null
  readonly sprite: string
  readonly tall: number
  /** Keys and boosts hover, but goggles and hazmat suits lie on the floor. */
  readonly floats: boolean
  taken: boolean
}

/** What a player has opened and found in this run. */
export interface MazeOpened {
  /** The colours of the skull keys, by the height of the district that each one opens. */
  readonly keys: Map<number, KeyColor>
  /** Heights of the districts that a switch has opened. */
  readonly switched: Set<number>
  /** Cell keys of the alcoves that were found. */
  readonly secrets: Set<number>
  /** Ids of loot that was taken and of foes that fell, and cell keys of crates and barrels that broke. */
  readonly gone: Set<string>
}

/** Stored on the device, and by "Save & exit" also on chain. */
export interface MazeKept {
  carry: Carry
  run: MazeRun
  life: MazeLife
  /** Whether what the player carries has changed since it was stored. */
  isCarryNew: boolean
}

/** The ground as it is now, for everything that moves or flies. */
export interface MazeGround {
  /** Whether there is a wall, or a door that is not open far enough. Secret walls don't count. */
  isBlocked(x: number, z: number): boolean
  /** 0 shut to 1 open; 1 where there is no door. */
  doorAt(key: number): number
  /** Height of the floor at a point, also on stairs and lifts. */
  floorAt(x: number, z: number): number
  ceilingAt(x: number, z: number): number
}

export interface MazeWorld {
  readonly maze: Maze
  readonly scene: Scene
  /** The player's eyes, with recoil and shake. */
  readonly camera: PerspectiveCamera
  readonly player: MazePlayer
  readonly ground: MazeGround
  readonly opened: MazeOpened
  readonly kept: MazeKept
  /** Seconds left of each boost. */
  readonly boosts: Map<BoostId, number>
  readonly face: FaceState
  /** By cell key. */
  readonly props: ReadonlyMap<number, MazeProp>
  /** By district. `dropItem` (play/items.ts) lays more. */
  readonly items: Map<number, MazeItem[]>
  /** Heights of the districts that the player sees, or saw a moment ago. Things in other districts need no picture. */
  readonly inSight: ReadonlySet<number>
  /** The foes, and what a fight leaves: shots in flight, mines, blood. */
  readonly fight: Fight
  /** By district: where players fell, and what the network hangs on the walls. */
  readonly skulls: Map<number, Skull[]>
  readonly hangings: Map<number, Hanging[]>
  /** The hand that aims while a headset is worn; null if the eyes aim. */
  hand: MazeAim | null
  /** Whether the player sees the maze from above. Shots then hit foes and barrels at any height. */
  isFromAbove: boolean
  /** Returns a random number from 0 up to 1. Tests replace it by numbers that they know. */
  chance(): number
  /**
   * Resolves once the reader was told of the last death, or could not be told. Read the skulls again only after that.
   */
  endTold: Promise<void>
  /** Whether a cheat code protects the player from all harm. */
  isGod: boolean
  /**
   * Shows a sprite in this frame, upright and facing the player. `y` is the height of its foot, `tall` its own height.
   * `light` is 1 for as bright as painted, `red` is 1 for hurt, `fade` is 0 for gone. Call this in each step; all
   * sprites together are one draw call.
   */
  show(
    sprite: string,
    x: number,
    y: number,
    z: number,
    tall: number,
    light?: number,
    isMirrored?: boolean,
    red?: number,
    fade?: number,
  ): void
  /** Like `show`, for a picture that is not a sprite. `ax` and `az` are the direction of the wall on which it hangs. */
  showPainted(
    picture: HTMLCanvasElement,
    x: number,
    y: number,
    z: number,
    tall: number,
    light?: number,
    ax?: number,
    az?: number,
  ): void
  /** Shows a message near the top of the view, in place of the last one. */
  say(text: string, ms?: number): void
  /** Plays a sound that fades with the distance and comes from the side where it happens. */
  playAt(name: SoundName, x: number, z: number, volume?: number, rate?: number): void
  /** Everything that hurts the player calls this. */
  hurt(amount: number): void
}

/** A piece of the maze that moves in each frame. */
export interface MazePart {
  /** Called for each frame of play, not while the maze is paused or its view is covered by the board. */
  step(dt: number): void
  /** Called when a new run begins after a death, and when the player goes on with another run. */
  restart?(): void
  end?(): void
}
