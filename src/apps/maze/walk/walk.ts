// Moves the player in each frame, and applies the effects of the ground.
import type { MazePart, MazePlayer, MazeWorld } from '../world.ts'
import { Doors } from './doors.ts'
import type { Ground } from './ground.ts'
import { Lifts } from './lifts.ts'
import { Mover, type Steps } from './mover.ts'
import { Notices } from './notices.ts'
import { Obstacles } from './obstacles.ts'
import { Pools } from './pools.ts'

export const newPlayer = (): MazePlayer => ({
  x: 0,
  z: 0,
  y: 4.2,
  yaw: 0,
  pitch: 0,
  h: 0,
  up: 0,
  floor: 0,
  vx: 0,
  vz: 0,
  isNew: false,
  isRunning: false,
  isCrouching: false,
  isWading: false,
  dying: 0,
  stunned: 0,
  shake: 0,
  hurt: 0,
  recoil: 0,
})

export class Walk implements MazePart {
  readonly wish: Steps = { x: 0, z: 0, run: false, crouch: false, jump: false, pace: 1 }
  readonly mover: Mover
  private readonly notices: Notices
  private readonly doors: Doors
  private readonly lifts: Lifts
  private readonly pools: Pools

  constructor(
    world: MazeWorld,
    private readonly ground: Ground,
  ) {
    this.notices = new Notices(world)
    this.doors = new Doors(world, ground, this.notices)
    this.lifts = new Lifts(world, ground, this.notices)
    this.pools = new Pools(world)
    this.mover = new Mover(world, ground, new Obstacles(world.maze, world.props))
  }

  /** Set `wish` before you call this. */
  step(dt: number): void {
    this.notices.step(dt)
    this.pools.step(dt)
    this.lifts.step(dt)
    this.mover.step(this.wish, dt)
    this.doors.step(dt)
  }

  /** Uses what is in front of the player; returns false if there is nothing. */
  use(): boolean {
    return this.doors.pull()
  }

  restart(): void {
    this.mover.isGhost = false
    this.ground.reset()
    this.lifts.reset()
  }
}
