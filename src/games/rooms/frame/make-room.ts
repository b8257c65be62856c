// Moves a newcomer aside if somebody stands too close. Everybody enters at the same place, and people on one spot can't
// see each other.
import type { WalkOptions } from '../../first-person/pilot.ts'

interface Standing {
  readonly x: number
  readonly z: number
}

const APART = 1.2
/** How far from the entrance a newcomer stops moving aside, in units. */
const STRAY = 1.5
/** Units a second. */
const SPEED = 2

export class MakeRoom {
  private isNew = true
  private from: Standing = { x: 0, z: 0 }
  /** The direction in which to move. It is random, so that two people who enter together seldom go the same way. */
  private way = 0

  constructor(
    private readonly at: { x: number; z: number },
    private readonly move: WalkOptions['move'],
  ) {
    this.begin()
  }

  /** Call this when the player has been put at another place. */
  begin(): void {
    this.isNew = true
    this.from = { x: this.at.x, z: this.at.z }
    this.way = 2 * Math.PI * Math.random()
  }

  step(dt: number, isWalking: boolean, others: readonly Standing[]): void {
    if (isWalking) this.isNew = false
    const { at, from, way, isNew } = this
    if (!isNew || Math.hypot(at.x - from.x, at.z - from.z) > STRAY) return
    if (!others.some(({ x, z }) => Math.hypot(at.x - x, at.z - z) < APART)) return
    const { x, z } = this.move(at.x, at.z, SPEED * dt * Math.cos(way), SPEED * dt * Math.sin(way))
    at.x = x
    at.z = z
  }
}
