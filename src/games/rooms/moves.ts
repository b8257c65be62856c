// Decides when to tell the room about the player's pose, which the screen reports in every frame.
import type { WorldPose } from './people.ts'

const MOVE_MIN_MS = 250
const MOVE_HEARTBEAT_MS = 5000
const FAR = 0.05
const TURNED = 0.03

const NOWHERE: WorldPose = { x: 0, y: 0, z: 0, yaw: 0, anim: '' }

const handsOf = ({ fight, weapon }: WorldPose): string => `${Boolean(fight)} ${weapon ?? ''}`

const isChange = (from: WorldPose, to: WorldPose): boolean =>
  Math.hypot(to.x - from.x, to.z - from.z) > FAR ||
  Math.abs(to.y - from.y) > FAR ||
  Math.abs(to.yaw - from.yaw) > TURNED ||
  to.anim !== from.anim ||
  handsOf(to) !== handsOf(from)

export class Moves {
  /** The pose that was sent last. The room knows it, unless `forgotten` is set. */
  private last = NOWHERE
  private forgotten = true
  private sentAt = 0
  private waiting: WorldPose | null = null

  /**
   * Saves the pose for sending, unless the room already knows it. Returns true if the hands have changed. Such a pose
   * should be sent at once, because others may be watching the hands.
   */
  note(pose: WorldPose): boolean {
    if (!this.forgotten && !isChange(this.last, pose)) return false
    this.waiting = { ...pose }
    return handsOf(pose) !== handsOf(this.last)
  }

  /** Call this when the room no longer knows where the player is. The next pose then counts as a change. */
  forget(): void {
    this.forgotten = true
  }

  /** Returns the pose to send now, or null if nothing has to be sent. The returned pose counts as sent. */
  due(now: number): WorldPose | null {
    const since = now - this.sentAt
    if (this.waiting && since >= MOVE_MIN_MS) return this.take(now)
    // Somebody who stands still has to say so now and then, or the room would think that they have left.
    return since >= MOVE_HEARTBEAT_MS ? this.sent(this.last, now) : null
  }

  /** Returns the waiting pose, even if another one was sent a moment ago; null if none is waiting. */
  take(now: number): WorldPose | null {
    return this.waiting && this.sent(this.waiting, now)
  }

  private sent(pose: WorldPose, now: number): WorldPose {
    this.last = pose
    this.forgotten = false
    this.waiting = null
    this.sentAt = now
    return pose
  }
}
