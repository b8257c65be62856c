// Everybody comes in at the same place: who has not walked yet steps aside, since nobody sees who stands inside them.
import type { WalkOptions } from '../../first-person/pilot.ts'

interface Standing {
  readonly x: number
  readonly z: number
}

const APART = 1.2
/** Units a second. */
const SPEED = 2

export class MakeRoom {
  private isNew = true
  /** Where to: two who came together hardly choose the same. */
  private way = 0

  constructor(
    private readonly at: { x: number; z: number },
    private readonly move: WalkOptions['move'],
  ) {
    this.begin()
  }

  /** The player was put somewhere. */
  begin(): void {
    this.isNew = true
    this.way = 2 * Math.PI * Math.random()
  }

  step(dt: number, isWalking: boolean, others: readonly Standing[]): void {
    if (isWalking) this.isNew = false
    const { at, way, isNew } = this
    if (!isNew || !others.some(({ x, z }) => Math.hypot(at.x - x, at.z - z) < APART)) return
    const { x, z } = this.move(at.x, at.z, SPEED * dt * Math.cos(way), SPEED * dt * Math.sin(way))
    at.x = x
    at.z = z
  }
}
