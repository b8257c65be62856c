// The player's weapon: decides when it is used, and takes the ammunition. The effects are in `shots/`.
import { ammoLeft, bestWeapon, cycleWeapon, spendAmmo, weaponInSlot } from '#games/arms/carry.ts'
import { AMMO_KINDS, type Weapon, weaponById } from '#games/arms/weapons.ts'
import type { ArmsOverlay } from '#games/first-person/overlay.ts'
import { playSound } from '#games/sound/effects.ts'
import { WEAPON_SOUND_RATES, WEAPON_SOUNDS } from '#games/sound/sound-files.ts'
import { hasRemotes } from '../shots/missiles.ts'
import type { MazePart, MazeWorld } from '../world.ts'

/** How many seconds a press is remembered if the weapon is not ready yet. */
const PENDING = 0.25
const RECOIL = { kick: 0.03, fades: 12 }

export class Arms implements MazePart {
  private isHeld = false
  private pending = 0
  private cooldown = 0

  /** `fire` is called each time the weapon is used and there was enough ammunition. */
  constructor(
    private readonly world: MazeWorld,
    private readonly overlay: ArmsOverlay,
    private readonly fire: (weapon: Weapon) => void,
  ) {
    overlay.hands.hold(world.kept.carry.current)
  }

  use(): void {
    this.pending = PENDING
  }

  /** Presses or releases the trigger. Automatic weapons fire for as long as it is held. */
  hold(on: boolean): void {
    this.isHeld = on
    if (on) this.use()
  }

  next(step: 1 | -1): void {
    this.equip(cycleWeapon(this.world.kept.carry, step))
  }

  slot(slot: number): void {
    this.equip(weaponInSlot(this.world.kept.carry, slot))
  }

  equip(weapon: string | null): void {
    const { kept, player } = this.world
    if (!weapon || weapon === kept.carry.current) return
    kept.carry = { ...kept.carry, current: weapon }
    kept.isCarryNew = true
    this.cooldown = Math.max(this.cooldown, 0.2)
    this.overlay.hands.equip(weapon)
    this.world.playAt('weapon', player.x, player.z, 0.45)
  }

  step(dt: number): void {
    const { kept, player, boosts } = this.world
    const { hands } = this.overlay
    const weapon = weaponById(kept.carry.current)
    this.cooldown = Math.max(0, this.cooldown - dt)
    player.recoil *= Math.exp(-RECOIL.fades * dt)
    const isWanted = this.pending > 0 || (this.isHeld && weapon.auto)
    const isReady = this.cooldown === 0 && !hands.busy
    if (isWanted && isReady && player.dying === 0) {
      this.pending = 0
      this.shoot(weapon, (boosts.get('rapid') ?? 0) > 0 ? 0.5 : 1)
    } else this.pending = Math.max(0, this.pending - dt)
    const isThrown = this.cooldown === 0 && !hands.busy
    if (weapon.use === 'throw' && isThrown && ammoLeft(kept.carry, weapon) === 0) this.putAway(weapon)

    const pace = player.h > 0 ? 0 : Math.hypot(player.vx, player.vz) / 12.5
    const revs = this.isHeld && weapon.use === 'saw' && ammoLeft(kept.carry, weapon) > 0
    hands.show(player.dying === 0)
    hands.frame(dt, pace, player.isCrouching, revs)
    this.overlay.frame(dt, player.dying === 0)
  }

  /**
   * Replaces an empty weapon with the best other one. Remote mines stay in hand until they have exploded, because only
   * the hand that holds them can set them off.
   */
  private putAway({ id }: Weapon): void {
    if (id !== 'remotemine' || !hasRemotes(this.world)) this.equip(bestWeapon(this.world.kept.carry, id))
  }

  private shoot(weapon: Weapon, pace: number): void {
    const { kept, player } = this.world
    player.isNew = false
    const { id, every, kick, use, flash, ammo } = weapon
    if (!spendAmmo(kept.carry, weapon)) {
      if (ammo) this.world.say(`no ${AMMO_KINDS[ammo].name}`, 1_200)
      this.putAway(weapon)
      return
    }
    kept.run.shots[id] = (kept.run.shots[id] ?? 0) + 1
    kept.life.shots++
    if (ammo) kept.isCarryNew = true
    this.cooldown = every * pace
    playSound(WEAPON_SOUNDS[id] ?? 'pistol', { volume: 1.05, rate: WEAPON_SOUND_RATES[id] ?? 1 })
    this.overlay.hands.use(use, Math.min(0.6, Math.max(0.16, every * 0.9)) * pace, kick)
    if (flash) this.overlay.flare(flash)
    player.recoil = Math.max(player.recoil, kick * RECOIL.kick)
    this.fire(weapon)
  }

  restart(): void {
    this.overlay.hands.hold(this.world.kept.carry.current)
  }
}
