// What a world is to the frame that it stands in, and what the frame gives to it.
import type { FightLayer } from '../../fights/fight-layer.ts'
import type { Spot, Surface } from '../../fights/world.ts'
import type { Controls, ControlsOptions } from '../../first-person/controls.ts'
import type { ArmsController } from '../../first-person/mount-arms.ts'
import type { Pilot, WalkOptions } from '../../first-person/pilot.ts'
import type { View3d } from '../../world3d/view.ts'
import type { WorldRoomHook } from '../use-world-room.ts'

export interface World<State = unknown> {
  /** Moves everything by `dt` seconds, before each picture; `time` is in milliseconds. */
  frame(dt: number, time: number): void
  /** Hears the screen's `state`: at the start, and whenever it is another. */
  update?(state: State): void
  rest?(on: boolean): void
  /** The scene, the controls and the company end by themselves. */
  end?(): void
}

export interface PlayerOptions extends WalkOptions, ControlsOptions {
  /** The first wall, floor or ceiling that a ray meets: with it, and in company, the player has arms. */
  readonly surface?: (from: Spot, direction: Spot, reach: number) => Surface | null
  /** Whether the player's own hands can be seen now. */
  readonly showsHands?: () => boolean
  /** Where somebody who was knocked out gets up; without it at the start. */
  readonly respawn?: () => void
}

/** The player in their world. `step` walks, looks, tells the room, and moves the company on. */
export interface Player extends Pilot {
  readonly controls: Controls
  readonly arms: ArmsController | null
  readonly fights: FightLayer | null
}

/** The others, and what the player does among them. */
export interface Company {
  readonly room: WorldRoomHook
  /** Moves them on while the kit's walker does not: the player moves by rules of the world's own, or is seen from outside. */
  frame(dt: number): void
}

export interface Kit {
  readonly root: HTMLElement
  readonly view: View3d
  /** The kit's walker. */
  walk(options: PlayerOptions): Player
  /** Only what keys, mouse, fingers and headset want. */
  controls(options?: ControlsOptions): Controls
  /** Null in a world without a room. */
  readonly company: Company | null
}
