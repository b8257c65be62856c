// Moves the lifts. A lift comes to people who wait for it, and moves when somebody stands on it.
import { cellKey, toCell } from '../layout/ground/grid.ts'
import type { RisePlace } from '../layout/types.ts'
import type { MazeWorld } from '../world.ts'
import { distanceTo, eachCellNear, type Ground } from './ground.ts'
import type { Notices } from './notices.ts'

const SPEED = 3.5
/**
 * Serves twice: as half the side of the square in which lifts are looked up, and as the straight
 * distance within which a lift answers somebody beside it.
 */
const NEAR = 17

export class Lifts {
  /** The lifts that are moving; they keep moving when the player walks away. */
  private readonly moving = new Map<number, RisePlace>()

  constructor(
    private readonly world: MazeWorld,
    private readonly ground: Ground,
    private readonly notices: Notices,
  ) {}

  step(dt: number): void {
    const { player, maze } = this.world
    const under = cellKey(toCell(player.x), toCell(player.z))
    eachCellNear(player.x, player.z, NEAR, (key) => {
      const rise = maze.rises.get(key)
      if (rise?.kind === 'lift') this.call(rise, key === under)
    })
    // Calls come first, so a lift that has just got a goal starts in the same step. This loop also
    // reaches moving lifts outside the square, which `call` doesn't see.
    for (const rise of this.moving.values()) this.move(rise, dt, rise.key === under)
  }

  private call(rise: RisePlace, isOn: boolean): void {
    const { player } = this.world
    const { low, high, key } = rise
    const lift = this.ground.liftOf(rise)
    const isNear = distanceTo(key, player.x, player.z) < NEAR
    const feet = player.floor + player.h
    const before = lift.goal
    // This comes before the check of the switch, so a rider can still go down on a held lift.
    if (isOn) {
      // The goal is chosen once, on stepping on. Without `rides`, a lift on its way from 0 to 10
      // would turn back after passing 5.
      if (!lift.rides) lift.goal = lift.y > (low + high) / 2 ? low : high
      lift.rides = true
    } else if (this.ground.isHeld(rise)) {
      lift.rides = false
      lift.goal = high
      if (isNear && Math.abs(feet - low) < 1) this.notices.lift(rise)
    } else {
      lift.rides = false
      if (isNear) lift.goal = Math.abs(feet - high) < Math.abs(feet - low) ? high : low
    }
    if (lift.goal === lift.y) return
    // The sound marks a start or a change of goal; otherwise it would begin again on each step.
    if (!this.moving.has(key) || before !== lift.goal) this.world.playAt('lift', rise.cx, rise.cz, 0.7)
    this.moving.set(key, rise)
  }

  private move(rise: RisePlace, dt: number, isOn: boolean): void {
    const lift = this.ground.liftOf(rise)
    if (!isOn) lift.rides = false
    const left = lift.goal - lift.y
    // The distance left caps the movement, so the platform can't overshoot and swing around its
    // goal.
    lift.y += Math.sign(left) * Math.min(Math.abs(left), SPEED * dt)
    if (lift.y === lift.goal) this.moving.delete(rise.key)
  }

  reset(): void {
    this.moving.clear()
  }
}
