// The data that the view from above is drawn from. Positions and sizes are in cells: x to the right, z downwards.
import type { BoostId } from '#games/arms/supplies.ts'
import type { WeaponUse } from '#games/arms/weapons.ts'
import type { FoeWho } from '../foes/foe.ts'
import type { Facing } from './names.ts'

/** Where the maze is on the screen. The middle of a cell (x, z) is at (ox + x * tile, oy + z * tile), in CSS pixels. */
export interface TopCamera {
  readonly ox: number
  readonly oy: number
  readonly tile: number
}

interface Spot {
  readonly x: number
  readonly z: number
}

/** Somebody who walks around. */
interface Walker extends Spot {
  readonly dir: Facing
  readonly isMoving: boolean
}

export interface TopPerson extends Walker {
  readonly name: string
}

export interface TopFoe extends Walker {
  readonly who: FoeWho
  readonly state: string
  /** How many seconds ago the foe entered this state, or was last hit. The count stops soon after a death. */
  readonly t: number
  readonly isBurning: boolean
  readonly isBlind: boolean
  readonly isCharred: boolean
  /** The progress of a blow, and the progress of a throw. Each is from 0 to 1, or null if there is none. */
  readonly windup: number | null
  readonly throwing: number | null
  /** The name of the picture of what the foe carries; null if there is nothing. */
  readonly carries: string | null
  /** How red the foe is, from 0 to 1. */
  readonly flash: number
}

/** Something to pick up. `icon` is a picture for the view from above; null if the thing's usual picture is shown. */
export interface TopLoot extends Spot {
  readonly icon: string | null
  readonly sprite: string
  readonly tall: number
}

export interface TopThing extends Spot {
  readonly sprite: string
  readonly tall: number
  /** The height of the picture's lower edge above the floor. */
  readonly lift: number
  readonly alpha?: number
  /** The step from the cell to the wall that the thing hangs on or leans against. */
  readonly wall?: readonly [dx: number, dy: number]
}

/** A missile, a mine, a spear, or a short effect such as smoke. */
export interface TopExtra extends Spot {
  readonly sprite: string
  readonly size: number
  readonly alpha: number
}

export interface TopShot {
  readonly from: Spot
  readonly to: Spot
  readonly kind: 'gun' | 'foe' | 'laser'
  /** How much of the shot's time is over, from 0 to 1. */
  readonly age: number
}

export interface TopPlayer extends Walker {
  readonly yaw: number
  readonly isHurt: boolean
  /** How many seconds ago the player died, but at most 2.2; null while the player is alive. */
  readonly dyingFor: number | null
  /** How far above the floor the player is drawn, during a jump. */
  readonly lift: number
  /** The picture of the weapon in hand; null for fists. */
  readonly held: string | null
  readonly doing: { readonly use: WeaponUse; readonly k: number } | null
  /** The progress of an emote, from 0 to 1; null if there is none. */
  readonly emote: number | null
  /** How many seconds ago the player landed after a jump, pressed Use, and took a boost. */
  readonly landed: number
  readonly used: number
  readonly boosted: number
  readonly boosts: readonly BoostId[]
}

export interface TopFigures {
  /** Seconds since the view from above was opened. */
  readonly time: number
  readonly player: TopPlayer
  readonly people: readonly TopPerson[]
  readonly foes: readonly TopFoe[]
  readonly loot: readonly TopLoot[]
  readonly things: readonly TopThing[]
  readonly thrown: readonly TopExtra[]
  readonly effects: readonly TopExtra[]
  readonly shots: readonly TopShot[]
}
