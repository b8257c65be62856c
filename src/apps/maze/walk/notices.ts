// Tells players what a shut door or a lift needs. There are at least four seconds between two messages.
import { groupDigits } from '#common/texts/numbers.ts'
import type { DoorPlace, RisePlace } from '../layout/types.ts'
import type { MazeWorld } from '../world.ts'

/**
 * In seconds, unlike `SHOWN_MS`: a message lasts 3.5 seconds, and the next can follow after 4.
 */
const PAUSE = 4
const SHOWN_MS = 3_500

export class Notices {
  private wait = 0

  constructor(private readonly world: MazeWorld) {}

  step(dt: number): void {
    this.wait = Math.max(0, this.wait - dt)
  }

  door({ x, z, lock, gated }: DoorPlace): void {
    // This message starts the pause, so a door with both a gate and a lock tells only about the
    // gate.
    if (gated) this.say(`This gate opens from a switch on a wall of district ${groupDigits(gated.opens - 1)}.`, x, z)
    if (lock) {
      this.say(`This door needs the ${lock.color} skull key. It lies in district ${groupDigits(lock.opens - 1)}.`, x, z)
    }
  }

  lift({ needs = 1, cx, cz }: RisePlace): void {
    this.say(`This lift comes down from a switch on a wall of district ${groupDigits(needs - 1)}.`, cx, cz)
  }

  private say(text: string, x: number, z: number): void {
    // A message during the pause is dropped, not queued. Doors and lifts share the pause, and ask
    // again on each step while the player is near.
    if (this.wait > 0) return
    this.wait = PAUSE
    this.world.playAt('locked', x, z)
    this.world.say(text, SHOWN_MS)
  }
}
