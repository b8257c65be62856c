// The player's weapons in a shared world: which one is in hand, how many rounds it has, and what the room allows.
import { flag, or, readAs, record, text } from '#common/shape.ts'
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { WEAPON_BEHAVIOUR } from '../arms/behaviour.ts'
import {
  ammoLeft,
  ammoMax,
  bestWeapon,
  type Carry,
  cycleWeapon,
  fullCarry,
  newCarry,
  spendAmmo,
  weaponInSlot,
} from '../arms/carry.ts'
import { type AmmoId, isWeaponId, type Weapon, weaponById } from '../arms/weapons.ts'
import { playSound, startSounds } from '../sound/effects.ts'
import { onPress } from '../sound/presses.ts'
import { WEAPON_SOUND_RATES, WEAPON_SOUNDS } from '../sound/sound-files.ts'
import { frameStep } from '../world3d/step.ts'
import { ArmsOverlay } from './overlay.ts'
import { allowedWeapons, kitAmmo, lowerAmmo, refillCarry, sameWeaponSet } from './room-rules.ts'

const ARMS_KEY = 'quenrix.arms.v1'
const VOICE_KEY = 'maze.said.pissoff'
/** A press counts even if it comes this long before the weapon is ready. */
const QUEUE_SECONDS = 0.25
/** How long the hands have to be down before everything is full again. */
const REFILL_AFTER_SECONDS = 3

export interface ArmsState {
  readonly weapon: string
  readonly name: string
  /** Whether the hands are raised. */
  readonly up: boolean
  /** Rounds, their kind, and the most there can be; null for a weapon that needs none. */
  readonly ammo: number | null
  readonly ammoKind: AmmoId | null
  readonly max: number | null
}

const StoredArms = record({ weapon: or(text, 'fists'), up: or(flag, true) })

function loadArmsState(): { weapon: string; up: boolean } {
  const { weapon, up } = readAs(StoredArms, readStoredJson(ARMS_KEY)) ?? { weapon: 'fists', up: true }
  return { weapon: isWeaponId(weapon) ? weapon : 'fists', up }
}

/**
 * Lays the player's weapons over a 3D view. `host` needs a `position` in CSS. Call `frame` for each of the game's
 * frames.
 */
export const mountArms = (host: HTMLElement): ArmsController => new ArmsController(host)

export class ArmsController {
  private readonly overlay: ArmsOverlay
  private readonly stopListening = onPress(startSounds)
  private carry: Carry
  private up: boolean
  /** Whether the game can show the player's hands now. In a headset, for example, it can't. */
  private viewed = true
  private allowed: ReadonlySet<string> | null = null
  private roomKit: Carry['ammo'] | null = null
  private refilling = true
  private held = false
  /** For how many more seconds the latest press counts. */
  private queued = 0
  /** Seconds until the weapon can be used again. */
  private cooldown = 0
  /** Seconds since the hands went down. */
  private lowered = 0
  private uses = 0
  private ended = false
  private laidOf: (weapon: string) => number = () => 0
  private readonly listeners = new Set<(state: ArmsState) => void>()
  private readonly useListeners = new Set<(weapon: Weapon) => void>()

  constructor(private readonly host: HTMLElement) {
    const { weapon, up } = loadArmsState()
    this.carry = { ...fullCarry(newCarry()), current: weapon }
    this.up = up
    this.overlay = new ArmsOverlay(host)
    this.overlay.hands.hold(weapon)
    this.report()
  }

  get state(): ArmsState {
    const { id, name, ammo: kind } = this.weapon
    const { up, carry } = this
    if (!kind) return { weapon: id, name, up, ammo: null, ammoKind: null, max: null }
    const max = this.roomKit?.[kind] ?? ammoMax(carry, kind)
    return { weapon: id, name, up, ammo: ammoLeft(carry, this.weapon), ammoKind: kind, max }
  }

  /** The listener gets the state after each change, until the returned function is called. */
  listen(listener: (state: ArmsState) => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /** The listener gets the weapon whenever the player begins to use one, until the returned function is called. */
  onUse(listener: (weapon: Weapon) => void): () => void {
    this.useListeners.add(listener)
    return () => void this.useListeners.delete(listener)
  }

  /** Pulls the trigger or lets it go. An automatic weapon goes on for as long as the trigger is held. */
  hold(on: boolean): void {
    this.held = on && this.ready
    if (this.held) this.queued = QUEUE_SECONDS
  }

  /** Uses the weapon once: now or, if it is almost ready, in a moment. */
  use(): void {
    if (this.ready) this.queued = QUEUE_SECONDS
  }

  /** Takes the next weapon (1) or the previous one (-1). If the hands are down, this only raises them. */
  next(direction: 1 | -1): void {
    if (this.up) this.switchTo(cycleWeapon(this.choice, direction))
    else this.toggle()
  }

  /** Takes the next weapon on a number key. Returns false if no weapon on that key can be used. */
  slot(number: number): boolean {
    const weapon = weaponInSlot(this.choice, number)
    if (weapon === null) return false
    if (!this.up) this.toggle()
    this.switchTo(weapon)
    return true
  }

  /** Raises or lowers the hands. */
  toggle(): void {
    this.up = !this.up
    this.letGo()
    this.store()
  }

  /** Sets whether the game can show the player's hands. While it can't, no weapon can be used. */
  view(shown: boolean): void {
    this.viewed = shown
  }

  /** Tells the arms whether a status bar covers the lower edge. */
  bar(shown: boolean): void {
    this.overlay.bar(shown)
  }

  /** Gives the player everything that the room allows, with all the rounds. */
  refill(): void {
    const before = this.carry.current
    this.carry = refillCarry(this.carry, this.allowed, this.roomKit)
    if (this.carry.current === before) {
      this.report()
      return
    }
    this.overlay.hands.equip(this.carry.current)
    this.store()
  }

  /** Sets whether the rounds fill up again once the hands have been down for a while. */
  refills(on: boolean): void {
    this.refilling = on
  }

  /** Sets which weapons the room allows; null for all. A change also fills up the rounds. */
  allow(ids: readonly string[] | null): void {
    const allowed = allowedWeapons(ids)
    if (sameWeaponSet(allowed, this.allowed)) return
    this.allowed = allowed
    this.refill()
  }

  /**
   * Sets how many rounds the room gives everybody for each weapon; null for as many as a player can carry. A change
   * also fills up the rounds.
   */
  kit(rounds: Readonly<Record<string, number>> | null): void {
    const kit = kitAmmo(rounds)
    if (JSON.stringify(kit) === JSON.stringify(this.roomKit)) return
    this.roomKit = kit
    this.refill()
  }

  /** Lowers the player's rounds to what the room still counts for each weapon. */
  left(rounds: Readonly<Record<string, number>>): void {
    if (lowerAmmo(this.carry, rounds)) this.report()
  }

  /**
   * Sets the function that says how many mines the player has laid with a weapon. While a remote mine is laid, the next
   * use sets it off and costs no round. So its weapon can be held even without rounds.
   */
  laid(count: (weapon: string) => number): void {
    this.laidOf = count
  }

  /** Shows the middle finger. Returns false if the game can't show the hands now, or if the finger is already shown. */
  emote(): boolean {
    if (!this.viewed || this.emoting) return false
    this.letGo()
    this.overlay.hands.emote('emote-finger')
    // Play the rude line only once on each device: it is funny only once.
    if (readStored(VOICE_KEY) === null && writeStored(VOICE_KEY, '1')) playSound('voice-pissoff', { volume: 1 })
    this.host.dataset.emotes = String(Number(this.host.dataset.emotes ?? 0) + 1)
    return true
  }

  get emoting(): boolean {
    return this.overlay.hands.emoteAt !== null
  }

  /** Call this once a frame. `speed` is 1 for a normal walk. */
  frame(seconds: number, speed: number, crouch: boolean): void {
    if (this.ended) return
    const dt = frameStep(seconds)
    const { hands } = this.overlay
    hands.show(this.ready || (this.viewed && this.emoting))
    this.cooldown = Math.max(0, this.cooldown - dt)
    this.queued = Math.max(0, this.queued - dt)
    if (this.ready) this.work()
    else this.letGo()
    this.rest(dt)
    this.overlay.frame(dt, this.ready)
    const revving = this.ready && this.held && this.weapon.use === 'saw'
    hands.frame(dt, this.ready ? Math.min(1.35, Math.max(0, speed)) : 0, crouch, revving)
  }

  dispose(): void {
    this.ended = true
    this.stopListening()
    this.listeners.clear()
    this.useListeners.clear()
    this.overlay.dispose()
  }

  private get weapon(): Weapon {
    return weaponById(this.carry.current)
  }

  private get ready(): boolean {
    return this.up && this.viewed
  }

  private setsOff({ id }: Weapon): boolean {
    const behaviour = WEAPON_BEHAVIOUR[id]
    return behaviour?.kind === 'laid' && behaviour.remote === true && this.laidOf(id) > 0
  }

  /**
   * What the player holds, for choosing a weapon. A weapon that can set off a laid mine counts as loaded, even without
   * rounds.
   */
  private get choice(): Carry {
    const ammo = { ...this.carry.ammo }
    for (const weapon of this.carry.weapons.map(weaponById)) {
      if (weapon.ammo && this.setsOff(weapon)) ammo[weapon.ammo] = Math.max(1, ammo[weapon.ammo] ?? 0)
    }
    return { ...this.carry, ammo }
  }

  private letGo(): void {
    this.held = false
    this.queued = 0
  }

  private work(): void {
    const wants = () => this.queued > 0 || (this.held && this.weapon.auto)
    const free = () => this.cooldown === 0 && !this.overlay.hands.busy
    if (wants() && free()) {
      this.queued = 0
      this.fire(this.weapon)
    }
    const { weapon } = this
    const isOut = weapon.use === 'throw' && ammoLeft(this.carry, weapon) === 0 && !this.setsOff(weapon)
    if (isOut && free()) this.switchTo(bestWeapon(this.carry, weapon.id))
  }

  private fire(weapon: Weapon): void {
    if (!this.setsOff(weapon)) {
      if (!spendAmmo(this.carry, weapon)) {
        this.switchTo(bestWeapon(this.carry, weapon.id))
        return
      }
      if (weapon.ammo) this.report()
    }
    this.uses++
    this.host.dataset.armsUsed = String(this.uses)
    this.host.dataset.armsWeapon = weapon.id
    this.cooldown = weapon.every
    this.overlay.hands.use(weapon.use, Math.min(0.6, Math.max(0.16, 0.9 * weapon.every)), weapon.kick)
    // Vary the pitch a little, since the very same sound each time would seem mechanical.
    const rate = (WEAPON_SOUND_RATES[weapon.id] ?? 1) * (0.94 + 0.12 * Math.random())
    playSound(WEAPON_SOUNDS[weapon.id] ?? 'swing', { volume: 0.75, rate })
    if (weapon.flash) this.overlay.flare(weapon.flash)
    tell(this.useListeners, weapon)
  }

  private rest(dt: number): void {
    const before = this.lowered
    this.lowered = this.up ? 0 : before + dt
    if (this.refilling && before < REFILL_AFTER_SECONDS && this.lowered >= REFILL_AFTER_SECONDS) this.refill()
  }

  private switchTo(weapon: string): void {
    if (weapon === this.carry.current) return
    this.carry = { ...this.carry, current: weapon }
    this.overlay.hands.equip(weapon)
    this.store()
  }

  private store(): void {
    writeStoredJson(ARMS_KEY, { weapon: this.carry.current, up: this.up })
    this.report()
  }

  private report(): void {
    const { state } = this
    this.host.dataset.ammo = `${state.ammo ?? ''}`
    tell(this.listeners, state)
  }
}

function tell<News>(listeners: ReadonlySet<(news: News) => void>, news: News): void {
  for (const listener of listeners) {
    try {
      listener(news)
    } catch (error) {
      // An error in one listener must not keep the news from the other listeners.
      console.error(error)
    }
  }
}
