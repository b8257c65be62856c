// Which of the poses that a screen reports with every frame are worth telling the others.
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
  /** Known to the room, unless `forgotten`. */
  private last = NOWHERE
  private forgotten = true
  private sentAt = 0
  private waiting: WorldPose | null = null

  /** Notes the pose; true when it has to go out at once, since hands changed that others may be looking at. */
  note(pose: WorldPose): boolean {
    if (!this.forgotten && !isChange(this.last, pose)) return false
    this.waiting = { ...pose }
    return handsOf(pose) !== handsOf(this.last)
  }

  /** The room knows nobody's place any more: the next pose counts as a change. */
  forget(): void {
    this.forgotten = true
  }

  /** What to send at this moment, or null; it counts as sent. */
  due(now: number): WorldPose | null {
    const since = now - this.sentAt
    if (this.waiting && since >= MOVE_MIN_MS) return this.take(now)
    // Who stands still says so now and then, or the room would take them for gone.
    return since >= MOVE_HEARTBEAT_MS ? this.sent(this.last, now) : null
  }

  /** The waiting pose, however short ago the last one went. */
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
