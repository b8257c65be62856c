// Moves the player: walking, running, crouching, jumping and falling.
import { isIcyDistrict } from '#games/draws/variety.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { MazeWorld } from '../world.ts'
import type { Ground } from './ground.ts'
import type { Obstacles } from './obstacles.ts'
import { EYES } from './place.ts'

/** Lengths are in units, times in seconds. */
const CROUCHED = 1.7
const FALLEN = 3.3
const JUMP = 9.5
const GRAVITY = 26
const SPEED = 12.5
/** The distance at which a wall stops the player. */
const FEELER = 2.2
const STILL = 0.05
const ICE = 1.6

/**
 * Where the player wants to go, in the directions of the maze, not of the view. A key gives a length of 1, a stick that
 * is pushed halfway gives less.
 */
export interface Steps {
  x: number
  z: number
  run: boolean
  crouch: boolean
  jump: boolean
  /** The speed is multiplied by this. It is different in the view from above and in a headset. */
  pace: number
}

export class Mover {
  private stepTimer = 0
  private readonly way = { dx: 0, dz: 0 }
  /** Whether the player can walk through walls. */
  isGhost = false

  constructor(
    private readonly world: MazeWorld,
    private readonly ground: Ground,
    private readonly obstacles: Obstacles,
  ) {}

  step(wish: Steps, dt: number): void {
    const { player, boosts } = this.world
    const isDown = player.dying > 0
    player.stunned = Math.max(0, player.stunned - dt)
    const length = isDown || player.stunned > 0 ? 0 : Math.hypot(wish.x, wish.z)
    player.isCrouching = wish.crouch && !isDown
    player.isRunning = wish.run && !player.isCrouching && length > 0
    const onGround = player.h === 0 && player.up === 0
    if (wish.jump && onGround && !isDown) player.up = JUMP
    this.stand(dt)

    const speed =
      SPEED *
      wish.pace *
      (player.isRunning ? 1.35 : player.isCrouching ? 0.55 : 1) *
      ((boosts.get('speed') ?? 0) > 0 ? 1.5 : 1) *
      (player.isWading ? 0.55 : 1)
    const reach = length > 0.01 ? speed / Math.max(1, length) : 0
    this.go(wish.x * reach, wish.z * reach, dt)
    this.sound(reach > 0 && onGround, dt)
  }

  /** Moves the player's feet and eyes up and down. */
  private stand(dt: number): void {
    const { player } = this.world
    player.floor = this.ground.floorAt(player.x, player.z)
    if (player.up !== 0 || player.h > 0) {
      player.h += player.up * dt
      player.up -= GRAVITY * dt
      if (player.h <= 0) {
        if (player.up < -6) this.world.playAt('land', player.x, player.z, 0.5)
        player.h = player.up = 0
      }
    }
    const lowered = player.dying > 0 ? FALLEN : player.isCrouching ? CROUCHED : 0
    const eyes = player.floor + EYES - lowered + player.h
    player.y += (eyes - player.y) * Math.min(1, dt * (player.h > 0 ? 22 : 6))
  }

  private go(vx: number, vz: number, dt: number): void {
    const { player, maze } = this.world
    const { district } = maze.grid.at(toCell(player.x), toCell(player.z))
    const grip = district && isIcyDistrict(district) ? Math.min(1, dt * ICE) : 1
    player.vx += (vx - player.vx) * grip
    player.vz += (vz - player.vz) * grip
    if (Math.hypot(player.vx, player.vz) <= STILL) return
    player.isNew = false
    const { way } = this
    way.dx = player.vx * dt
    way.dz = player.vz * dt
    if (!this.isGhost) this.obstacles.bend(way, player.x, player.z, player.h)
    if (this.isFree(player.x + way.dx + Math.sign(way.dx) * FEELER, player.z, district?.height)) player.x += way.dx
    else player.vx = 0
    if (this.isFree(player.x, player.z + way.dz + Math.sign(way.dz) * FEELER, district?.height)) player.z += way.dz
    else player.vz = 0
  }

  private isFree(x: number, z: number, from: number | undefined): boolean {
    return this.isGhost || (!this.ground.isBlocked(x, z) && !this.ground.isHeldFrom(from, x, z))
  }

  private sound(walks: boolean, dt: number): void {
    const { player } = this.world
    if (!walks) {
      this.stepTimer = 0.3
      return
    }
    this.stepTimer += dt
    if (this.stepTimer <= (player.isRunning ? 0.3 : 0.42)) return
    this.stepTimer = 0
    if (player.isWading) this.world.playAt('wade', player.x, player.z, 0.4)
    else this.world.playAt('step', player.x, player.z, 0.36)
  }
}
