// What happens when the player is hurt: the view turns red and shakes, and after a death, a new run begins.
import { newCarry } from '#games/arms/carry.ts'
import { faceOuch, newFaceState } from '#games/first-person/bar/face.ts'
import { rankTier } from '../runs/ranks.ts'
import { deathAt, type Reports } from '../runs/reports.ts'
import { bestWith, newRun } from '../runs/run.ts'
import { firstLook, standAt } from '../walk/place.ts'
import type { MazePart, MazeWorld } from '../world.ts'

export const DYING = 2.2
const RED = { step: 0.35, most: 0.75, least: 0.5, fades: 1.2 }
const SHAKE = { step: 0.35, each: 0.012, fades: 2.8 }
const CRY_PAUSE = 0.35
/** Seconds that a run waits for the player's last words. */
const WORDS_WAIT = 30

export const WORDS_MOST = 80

export interface LastWords {
  /** Shows or hides the box for last words. Returns whether the player can type some. */
  ask(isOpen: boolean): boolean
}

export class Harm implements MazePart {
  private sinceCry = CRY_PAUSE
  /** How many seconds are left for typing last words; 0 if the player can't type any. */
  private waits = 0
  private words = ''

  /** `onEnd` is called after a run has ended and a new one has begun. */
  constructor(
    private readonly world: MazeWorld,
    private readonly isCalm: boolean,
    private readonly lastWords: LastWords,
    private readonly reports: Pick<Reports, 'tellEnd'>,
    private readonly onEnd: () => void,
  ) {}

  hurt(amount: number): void {
    const { player, kept, boosts, face, isGod } = this.world
    if (isGod || player.dying > 0 || (boosts.get('invincible') ?? 0) > 0 || amount <= 0) return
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
    const { furthest } = kept.run
    const reached = `${furthest}, ${rankTier(furthest).name}`
    this.world.say(`You died at district ${reached}. A new run starts at Genesis with your fists.`, 4_500)
    this.words = ''
    this.waits = this.lastWords.ask(true) ? WORDS_WAIT : 0
  }

  /** Takes the words that the player leaves on their skull; "" leaves none. */
  leave(words: string): void {
    this.words = words.replace(/\s+/g, ' ').trim().slice(0, WORDS_MOST)
    this.waits = 0
    this.lastWords.ask(false)
  }

  step(dt: number): void {
    const { player } = this.world
    this.sinceCry += dt
    player.shake = Math.max(0, player.shake - SHAKE.fades * dt)
    player.hurt = Math.max(player.dying > 0 ? RED.least : 0, player.hurt - RED.fades * dt)
    if (player.dying === 0) return
    player.dying = Math.max(0, player.dying - dt)
    if (player.dying > 0) return
    if (this.waits > dt) {
      this.waits -= dt
      // Keep the player dead while there is time for last words.
      player.dying = Number.MIN_VALUE
    } else this.endRun()
  }

  /** A cheat code only protects the player in the run in which it was typed. */
  restart(): void {
    this.world.isGod = false
  }

  /**
   * Ends the run, and starts a new one in Genesis. The player loses all weapons and keys. Loot that was taken and foes
   * that died stay away until the maze is opened again.
   */
  endRun(): void {
    const { player, kept, boosts, opened, face } = this.world
    if (this.waits > 0) this.leave('')
    player.dying = 0
    kept.life.deaths++
    kept.life.runs++
    kept.life.best = bestWith(kept.life, kept.run)
    this.world.endTold = this.reports.tellEnd(deathAt(this.world, this.words))
    kept.run = newRun()
    kept.carry = newCarry()
    kept.isCarryNew = true
    boosts.clear()
    for (const some of Object.values(opened)) some.clear()
    Object.assign(face, newFaceState())
    player.yaw = firstLook(this.world)
    player.pitch = 0
    standAt(this.world, 0, 0)
    this.onEnd()
  }
}
