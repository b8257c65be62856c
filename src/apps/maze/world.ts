// The state of an open maze. All of its parts work with this.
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

/**
 * The player's body. Lengths are in units, times in seconds. A cell is 10 units wide. With a yaw of 0, the player looks
 * to the north (-z).
 */
export interface MazePlayer {
  x: number
  z: number
  /** Height of the eyes in the world. */
  y: number
  yaw: number
  pitch: number
  /** The height of the feet above the floor, and the speed upwards. Both are 0 on the ground. */
  h: number
  up: number
  /** Height of the floor under the feet. */
  floor: number
  vx: number
  vz: number
  /**
   * True after the player has entered the maze or continued another run, until they walk or use a weapon. Foes don't
   * notice the player before that, unless they are taunted or hurt.
   */
  isNew: boolean
  isRunning: boolean
  isCrouching: boolean
  isWading: boolean
  /** How many seconds the player's death still takes, without the time for last words; 0 while the player is alive. */
  dying: number
  /** Seconds left in which the player can't walk. */
  stunned: number
  /** How much the view shakes, from 0 to 1. */
  shake: number
  /** How red the view is, from 0 to 0.75. */
  hurt: number
  /** How far a shot or an explosion has pushed the view up, in radians. */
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

/** Something to pick up: loot or a key. */
export interface MazeItem {
  /** The district where the thing lies. */
  readonly height: number
  readonly x: number
  readonly z: number
  readonly lift: number
  readonly pickup: LootPlace['pickup'] | null
  readonly key: KeyPlace | null
  readonly sprite: string
  readonly tall: number
  /** Keys and boosts hover, except for goggles and hazmat suits. Everything else lies on the floor. */
  readonly floats: boolean
  taken: boolean
}

/** What the player has opened, found and taken in this run. */
export interface MazeOpened {
  /** The colours of the skull keys that the player has, by the height of the district that each key opens. */
  readonly keys: Map<number, KeyColor>
  /** The heights of the districts whose way in was opened with a switch. */
  readonly switched: Set<number>
  /** Cell keys of the alcoves that were found. */
  readonly secrets: Set<number>
  /** The ids of loot that was taken and of foes that died, and the cell keys of broken crates and barrels. */
  readonly gone: Set<string>
}

/** The data that is stored on the device. "Save & exit" also writes it on chain, if possible. */
export interface MazeKept {
  carry: Carry
  run: MazeRun
  life: MazeLife
  /** Whether what the player carries has changed since it was stored. */
  isCarryNew: boolean
}

/** The ground with its doors and lifts as they are now. */
export interface MazeGround {
  /** Whether a wall or a door is in the way. People can walk through secret walls, so these don't count. */
  isBlocked(x: number, z: number): boolean
  /** How far a door is open, from 0 (shut) to 1. Also 1 where there is no door. */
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
  /** Barrels and crates by cell key. */
  readonly props: ReadonlyMap<number, MazeProp>
  /** Things to pick up, by district. Use `dropItem` to add some. */
  readonly items: Map<number, MazeItem[]>
  /**
   * The heights of the districts that the player can see, or could see a moment ago. Things elsewhere need not be
   * drawn.
   */
  readonly inSight: ReadonlySet<number>
  /** The state of the fight: foes, missiles, mines, blood and so on. */
  readonly fight: Fight
  /** Players' skulls, and the pictures on walls. Both are listed by district. */
  readonly skulls: Map<number, Skull[]>
  readonly hangings: Map<number, Hanging[]>
  /** The position and direction of the hand that aims in a headset; null if the player aims with the eyes. */
  hand: MazeAim | null
  /** Whether the player sees the maze from above. Shots then hit at any height. */
  isFromAbove: boolean
  /** Returns a random number from 0 up to 1. Tests replace it by numbers that they know. */
  chance(): number
  /**
   * Resolves when the player's last death has been reported, or could not be reported. Wait for this before reading the
   * skulls again.
   */
  endTold: Promise<void>
  /** Whether a cheat code protects the player from all harm. */
  isGod: boolean
  /**
   * Shows a sprite in this frame, facing the player. `y` is the height of its lower edge, and `tall` is its own height.
   * `light` is the brightness (1 is normal), `red` goes up to 1 for somebody who is hurt, and `fade` is the opacity.
   * Call this in each frame.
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
  /**
   * Like `show`, but for a picture that is not a sprite. If the picture hangs on a wall, `ax` and `az` are the
   * direction along that wall.
   */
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
  /** Shows a message near the top of the view. It replaces the previous message. */
  say(text: string, ms?: number): void
  /** Plays a sound that fades with the distance and comes from the side where it happens. */
  playAt(name: SoundName, x: number, z: number, volume?: number, rate?: number): void
  /** Everything that hurts the player calls this. */
  hurt(amount: number): void
}

/** A part of the maze that does something in each frame. */
export interface MazePart {
  /** Called in each frame, but not while the maze is paused or hidden by the leaderboard. */
  step(dt: number): void
  /** Called when a new run begins after a death, and when the player continues another run. */
  restart?(): void
  end?(): void
}
