// What a world does for the frame around it, and what the frame gives it.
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
  /** Gets the screen's `state`: at the start, and whenever it changes. */
  update?(state: State): void
  rest?(on: boolean): void
  /** Ends what the world itself has started. The frame around it ends the scene, the controls and the company. */
  end?(): void
}

export interface PlayerOptions extends WalkOptions, ControlsOptions {
  /**
   * Finds the first wall, floor or ceiling that a ray meets. In a world with a `room`, the player has arms only if this is
   * given.
   */
  readonly surface?: (from: Spot, direction: Spot, reach: number) => Surface | null
  /** Whether the player's own hands can be seen now. */
  readonly showsHands?: () => boolean
  /** Gets a player who was knocked out back on their feet. Without it, they get up at `start`. */
  readonly respawn?: () => void
}

/** The player in their world. `step` walks, looks, tells the room, and moves the company on. */
export interface Player extends Pilot {
  readonly controls: Controls
  readonly arms: ArmsController | null
  readonly fights: FightLayer | null
}

/** The other people, and what the player does among them. */
export interface Company {
  readonly room: WorldRoomHook
  /**
   * Call this in every frame in which the kit's walker makes no step, as when the world moves the player itself or shows them
   * from outside.
   */
  frame(dt: number): void
}

export interface Kit {
  readonly root: HTMLElement
  readonly view: View3d
  /** The kit's walker. */
  walk(options: PlayerOptions): Player
  /** For a world that moves the player itself: only tells what keys, mouse, fingers and headset ask for. */
  controls(options?: ControlsOptions): Controls
  /** Null if the `WorldScreen` got no `room`. */
  readonly company: Company | null
}
