// What a world offers to the frame around it, and what the frame offers to the world.
import type { FightLayer } from '../../fights/fight-layer.ts'
import type { Spot, Surface } from '../../fights/world.ts'
import type { Controls, ControlsOptions } from '../../first-person/controls.ts'
import type { ArmsController } from '../../first-person/mount-arms.ts'
import type { Pilot, WalkOptions } from '../../first-person/pilot.ts'
import type { View3d } from '../../world3d/view.ts'
import type { WorldRoomHook } from '../use-world-room.ts'

export interface World<State = unknown> {
  /** Called before each picture, to move everything on by `dt` seconds. `time` is in milliseconds. */
  frame(dt: number, time: number): void
  /** Called with the screen's `state` at the start, and whenever it changes. */
  update?(state: State): void
  rest?(on: boolean): void
  /**
   * Ends what the world itself has started. The screen ends the scene, the controls and the connection to other people.
   */
  end?(): void
}

export interface PlayerOptions extends WalkOptions, ControlsOptions {
  /**
   * Finds the first wall, floor or ceiling that a ray hits. In a world with a `room`, the player has weapons only if
   * this is given.
   */
  readonly surface?: (from: Spot, direction: Spot, reach: number) => Surface | null
  /** Whether the player's own hands can be seen now. */
  readonly showsHands?: () => boolean
  /** Called when the player gets up after a knockout. Without it, the player is put back at `start`. */
  readonly respawn?: () => void
}

/**
 * The player in their world. `step` moves the player and the view. In a world with a `room`, it also tells the room
 * where the player is, and updates the other people.
 */
export interface Player extends Pilot {
  readonly controls: Controls
  readonly arms: ArmsController | null
  readonly fights: FightLayer | null
}

/** The other people, and what the player does among them. */
export interface Company {
  readonly room: WorldRoomHook
  /**
   * Call this in every frame in which you don't call the player's `step`, for example while the world moves the player
   * itself.
   */
  frame(dt: number): void
}

export interface Kit {
  readonly root: HTMLElement
  readonly view: View3d
  /** Adds a player who walks by the controls. */
  walk(options: PlayerOptions): Player
  /** For worlds that move the player themselves: only returns what keys, mouse, fingers and headset ask for. */
  controls(options?: ControlsOptions): Controls
  /** The other people; null if the `WorldScreen` was made without the property `room`. */
  readonly company: Company | null
}
