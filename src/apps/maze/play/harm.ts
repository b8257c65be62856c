// What hurts the player, and what comes of it: a red view, a cry, and at the end a new run from Genesis.
import { newCarry } from '#games/arms/carry.ts'
import { faceOuch, newFaceState } from '#games/first-person/bar/face.ts'
import { newRun } from '../runs/run.ts'
import { standAt } from '../walk/place.ts'
import type { MazePart, MazeWorld } from '../world.ts'

export const DYING = 2.2
const RED = { step: 0.35, most: 0.75, least: 0.5, fades: 1.2 }
const SHAKE = { step: 0.35, each: 0.012, fades: 2.8 }
const CRY_PAUSE = 0.35

export class Harm implements MazePart {
  private sinceCry = CRY_PAUSE

  /** `onEnd`: the run is over; a new one has begun, and all else begins anew. */
  constructor(
    private readonly world: MazeWorld,
    private readonly isCalm: boolean,
    private readonly onEnd: () => void,
  ) {}

  hurt(amount: number): void {
    const { player, kept, boosts, face, isGod, isDreaming } = this.world
    if (isGod || isDreaming || player.dying > 0 || (boosts.get('invincible') ?? 0) > 0 || amount <= 0) return
    const harm = (boosts.get('shield') ?? 0) > 0 ? Math.ceil(amount / 2) : amount
    const { armor, health } = kept.carry
    const spared = Math.min(armor, Math.round(harm / 3))
    kept.carry = { ...kept.carry, armor: armor - spared, health: Math.max(0, health - (harm - spared)) }
    kept.isCarryNew = true
    kept.run.damage += harm - spared
    kept.life.damage += harm - spared
    player.hurt = Math.min(RED.most, player.hurt + RED.step)
    if (!this.isCalm) player.shake = Math.min(1, player.shake + SHAKE.step + SHAKE.each * harm)
    faceOuch(face)
    if (this.sinceCry > CRY_PAUSE) {
      this.sinceCry = 0
      this.world.playAt('hurt', player.x, player.z, 1.15)
    }
    if (kept.carry.health === 0) this.die()
  }

  private die(): void {
    const { player, kept } = this.world
    player.dying = DYING
    player.hurt = RED.most
    this.world.playAt('death', player.x, player.z, 1.3)
    this.world.say(`You died at district ${kept.run.furthest}. A new run starts at Genesis with your fists.`, 4_500)
  }

  step(dt: number): void {
    const { player } = this.world
    this.sinceCry += dt
    player.shake = Math.max(0, player.shake - SHAKE.fades * dt)
    player.hurt = Math.max(player.dying > 0 ? RED.least : 0, player.hurt - RED.fades * dt)
    if (player.dying === 0) return
    player.dying = Math.max(0, player.dying - dt)
    if (player.dying === 0) this.endRun()
  }

  /** The maze stays as it is; the player begins again, with bare fists and without keys. */
  endRun(): void {
    const { player, kept, boosts, opened, face } = this.world
    player.dying = 0
    kept.life.deaths++
    kept.life.runs++
    if (!kept.run.cheated) kept.life.best = Math.max(kept.life.best, kept.run.furthest)
    kept.run = newRun()
    kept.carry = newCarry()
    kept.isCarryNew = true
    boosts.clear()
    opened.keys.clear()
    opened.switched.clear()
    opened.secrets.clear()
    Object.assign(face, newFaceState())
    player.yaw = player.pitch = 0
    standAt(this.world, 0, 0)
    this.onEnd()
  }
}
