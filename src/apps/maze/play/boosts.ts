// Counts down the player's boosts, and heals the player while "regen" lasts.
import { MAX_HEALTH } from '#games/arms/carry.ts'
import type { MazePart, MazeWorld } from '../world.ts'

const HEALS = 2

export class Boosts implements MazePart {
  private healed = 0

  constructor(private readonly world: MazeWorld) {}

  step(dt: number): void {
    const { boosts, kept, player } = this.world
    for (const [id, left] of boosts) {
      // A boost with no more than this frame's time left is removed, so whoever asks `has` never
      // finds one at zero.
      if (left > dt) boosts.set(id, left - dt)
      else boosts.delete(id)
    }
    if (!boosts.has('regen') || player.dying > 0 || kept.carry.health >= MAX_HEALTH) return
    // Health grows in whole points and the fraction is carried over: at 60 frames per second,
    // about 30 frames give one point.
    this.healed += HEALS * dt
    const whole = Math.floor(this.healed)
    if (whole === 0) return
    this.healed -= whole
    kept.carry = { ...kept.carry, health: Math.min(MAX_HEALTH, kept.carry.health + whole) }
    kept.isCarryNew = true
  }
}
