// What stands and moves in the view from above. Places and sizes are in cells: x to the right, z downward.
import type { BoostId } from '#games/arms/supplies.ts'
import type { WeaponUse } from '#games/arms/weapons.ts'
import type { FoeWho } from '../foes/foe.ts'
import type { Facing } from './names.ts'

/** A cell (x, z) has its middle at (ox + x * tile, oy + z * tile), in layout pixels. */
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
  /** Seconds in this state. */
  readonly t: number
  readonly isBurning: boolean
  readonly isBlind: boolean
  readonly isCharred: boolean
  /** 0 to 1 on the way to his next blow, or through a throw; null at rest. */
  readonly windup: number | null
  readonly throwing: number | null
  /** The name of the picture of what he carries; null if his hands are empty. */
  readonly carries: string | null
  /** 0 to 1: how red he is. */
  readonly flash: number
}

/** `icon` is a picture from above. Without one, the thing looks as it does in the rooms. */
export interface TopLoot extends Spot {
  readonly icon: string | null
  readonly sprite: string
  readonly tall: number
}

export interface TopThing extends Spot {
  readonly sprite: string
  readonly tall: number
  /** How high the foot of the picture is above the floor. */
  readonly lift: number
  readonly alpha?: number
  /** The step to the wall on which the thing hangs. */
  readonly wall?: readonly [dx: number, dy: number]
}

/** Something that flies or was laid, or a short effect. */
export interface TopExtra extends Spot {
  readonly sprite: string
  readonly size: number
  readonly alpha: number
}

export interface TopShot {
  readonly from: Spot
  readonly to: Spot
  readonly kind: 'gun' | 'foe' | 'laser'
  /** 0 new, 1 gone. */
  readonly age: number
}

export interface TopPlayer extends Walker {
  readonly yaw: number
  readonly isHurt: boolean
  /** Seconds since they fell; null while they are alive. */
  readonly dyingFor: number | null
  /** How far above the floor a jump lifts the figure. */
  readonly lift: number
  /** The picture of the weapon in hand; null for fists. */
  readonly held: string | null
  readonly doing: { readonly use: WeaponUse; readonly k: number } | null
  /** 0 to 1 through an emote. */
  readonly emote: number | null
  /** Seconds since they landed hard, pressed Use, and took a boost. */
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
