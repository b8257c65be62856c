// The player's side of a fight in a shared world: what their weapons hit, how the room judges it, and what the other
// players do. A game makes one layer, gives it to its room, and calls `frame` in each frame.
import { now } from '#common/clock.ts'
import type { Weapon, weaponById as WeaponById } from '../arms/weapons.ts'
import type { ArmsController, ArmsState } from '../first-person/mount-arms.ts'
import type { PeopleLayer } from '../people/people-layer.ts'
import type { WorldFx, WorldHurt, WorldRank, WorldSelf, WorldYou } from '../rooms/events.ts'
import { rankText, weaponsNewlyOpened } from '../rooms/ranks.ts'
import type { WorldRoom } from '../rooms/world-room.ts'
import { playSound } from '../sound/effects.ts'
import { frameStep } from '../world3d/step.ts'
import { bearingOf, flatDistance, rayHitsTarget } from './aim.ts'
import { Battle, type Boom } from './battle.ts'
import { OwnCharges } from './charges/own-charges.ts'
import { OthersEffects } from './others.ts'
import type { FightTally } from './screen/overlay.ts'
import { nameFor, openedText, weaponWithArticle } from './screen/words.ts'
import { wield } from './uses.ts'
import type { FightWorld, Spot } from './world.ts'

const BACK_MS = 3500
const BUSY_REACH = 60
/** How many seconds a fight goes on after the player hit somebody or was hit. */
const FIGHT_SECONDS = 6
const RING = 'ring'

/** What the layer needs to know about the player in the room. */
export type FightView = Pick<WorldYou, 'id' | 'fights' | 'hp' | 'rank' | 'hands' | 'kit'>
/** Why the tally has changed: the player knocked somebody out, was hurt, or neither. */
export type TallyReason = 'ko' | 'hurt' | null
type Arms = Pick<ArmsController, 'state' | 'listen' | 'onUse' | 'kit' | 'allow' | 'refill' | 'laid'>

export const createFightLayer = (
  root: HTMLElement,
  world: FightWorld,
  arms: Arms,
  room: () => WorldRoom | null,
  people: () => PeopleLayer | null,
  weaponById: typeof WeaponById,
): FightLayer => new FightLayer(root, world, arms, room, people, weaponById)

export class FightLayer {
  private readonly battle: Battle
  private readonly charges: OwnCharges
  private readonly others: OthersEffects
  private readonly stops: readonly (() => void)[]
  private readonly listeners = new Set<(tally: FightTally, reason: TallyReason) => void>()
  private hands: ArmsState
  private held: { readonly fight: boolean; readonly weapon: string }
  private tally: FightTally = { hp: 100, kos: 0, downs: 0, hits: 0, down: false, fights: false }
  private opened: readonly string[] | null = null
  private kitted = false
  /** Who knocked the player out, and when the player gets up (Unix time in ms). */
  private fall: { by: string | null; backAt: number } = { by: null, backAt: 0 }
  private sunk = 0
  /** When the player last hit somebody or was hit, on the battle's own clock. */
  private foughtAt = Number.NEGATIVE_INFINITY
  private holes = -1
  private ended = false

  constructor(
    private readonly root: HTMLElement,
    world: FightWorld,
    private readonly arms: Arms,
    private readonly room: () => WorldRoom | null,
    people: () => PeopleLayer | null,
    private readonly weaponById: typeof WeaponById,
  ) {
    this.battle = new Battle(root, world, people)
    this.charges = new OwnCharges(this.battle)
    this.others = new OthersEffects(this.battle)
    this.hands = arms.state
    this.held = { fight: this.hands.up, weapon: this.hands.weapon }
    const stopHands = arms.listen((state) => {
      this.hands = state
      this.held = { fight: state.up, weapon: state.weapon }
    })
    this.stops = [stopHands, arms.onUse((weapon) => this.use(weapon)), () => arms.laid(() => 0)]
    arms.laid((weapon) => this.charges.laidOf(weapon))
    this.change({})
  }

  get down(): boolean {
    return this.tally.down
  }

  get hp(): number {
    return this.tally.hp
  }

  /** How far a knocked-out player has sunk to the ground, from 0 to 1. The game lowers its camera accordingly. */
  get fallen(): number {
    return this.sunk
  }

  /** Whether the player can fight now, and somebody who fights is near. */
  get busy(): boolean {
    const { battle } = this
    if (!this.isOn()) return false
    const me = battle.world.me()
    return battle.fighters().some((one) => flatDistance(one, me) <= BUSY_REACH)
  }

  /**
   * Whether a press in this direction is a blow, and not a press on a thing. In the middle of a fight, every press is a
   * blow. At other times, only a press on a fighter is.
   */
  isBlow(from: Spot, way: Spot): boolean {
    const { battle } = this
    if (!this.busy) return false
    if (battle.time - this.foughtAt < FIGHT_SECONDS) return true
    const free = Math.min(BUSY_REACH, battle.world.blocked(from, way, BUSY_REACH))
    return battle.fighters().some((one) => rayHitsTarget(from, way, one, free, 0.05) !== null)
  }

  /** What the game sends to the room along with the player's moves. */
  pose(): { readonly fight: boolean; readonly weapon: string } {
    return this.held
  }

  /**
   * Aims at a point of the view, -1 to 1 each way, or at its middle if the point is null. This aim lasts for a moment.
   * With `hold`, it lasts until the next call.
   */
  aim(point: { x: number; y: number } | null, hold = false): void {
    this.battle.aim(point, hold)
  }

  clearHoles(): void {
    this.battle.holes.clear()
  }

  status(): FightTally {
    return this.tally
  }

  /** Tells the listener of every change of the tally, until the returned function is called. */
  listen(listener: (tally: FightTally, reason: TallyReason) => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /** Tells the listener of the player's own blasts and fires, until the returned function is called. */
  onBoom(listener: (boom: Boom) => void): () => void {
    this.battle.onBoom.add(listener)
    return () => void this.battle.onBoom.delete(listener)
  }

  laidOf(weapon: string): number {
    return this.charges.laidOf(weapon)
  }

  /** Shows a blast that the game itself makes. */
  fxBoom(x: number, y: number, z: number, r: number): void {
    this.battle.effects.blast({ x, y, z }, r)
    this.battle.soundAt('explosion', { x, z }, 1.2, 200)
  }

  frame(seconds: number): void {
    if (this.ended) return
    const dt = frameStep(seconds)
    const { battle } = this
    battle.time += dt
    battle.on = this.isOn()
    this.sunk += ((this.down ? 1 : 0) - this.sunk) * (1 - Math.exp(-5 * dt))
    battle.overlay.frame(dt, this.tally.fights && this.hands.up)
    this.countDown()
    this.others.frame()
    this.charges.frame()
    battle.effects.frame(dt)
    battle.holes.frame(dt)
    battle.outbox.frame(dt, this.room, this.hands.weapon, this.landed)
    if (battle.holes.count !== this.holes) {
      this.holes = battle.holes.count
      this.root.dataset.holes = `${this.holes}`
    }
  }

  dispose(): void {
    this.ended = true
    for (const stop of this.stops) stop()
    this.listeners.clear()
    this.charges.clear()
    this.others.clear()
    this.battle.dispose()
  }

  // The room calls these methods with its news.

  you({ id, fights, hp, rank, hands, kit }: FightView): void {
    this.battle.id = id
    this.kitted = kit !== null
    this.opened = rank?.open ?? null
    this.root.dataset.rank = `${rank?.i ?? ''}`
    this.arms.kit(kit)
    this.arms.allow(hands)
    // A player who lost the connection while knocked out has missed the news of getting up.
    const up = this.tally.down && hp > 0
    if (up) this.getUp()
    this.change({ fights, hp, ...(up && { down: false }) })
  }

  rank(rank: WorldRank): void {
    const opened = weaponsNewlyOpened(this.opened, rank.open).map(this.weaponById)
    this.opened = rank.open
    this.root.dataset.rank = `${rank.i}`
    if (!this.kitted) this.arms.allow(rank.open)
    if (!rank.up) return
    const news = opened.length > 0 ? `. ${openedText(opened)}${this.kitted ? ' outside the Arena' : ''}` : ''
    this.battle.overlay.tell(`Rank up: ${rankText(rank)}${news}`, true)
    playSound(opened.length > 0 ? 'weapon' : 'secret', { volume: 0.7 })
  }

  self({ hp, down, kos, downs, back }: WorldSelf): void {
    const before = this.tally
    if (down) this.fall = { ...this.fall, backAt: now() + Math.max(0, back) }
    else if (before.down) this.getUp()
    this.change({ hp, down, kos, downs }, kos > before.kos ? 'ko' : hp < before.hp ? 'hurt' : null)
  }

  hurt(hurt: WorldHurt): void {
    const { battle } = this
    const { to, hp, w, down } = hurt
    const isMe = to === battle.id
    battle.people()?.hurt(to, hp, w)
    if (isMe) this.suffer(hurt)
    if (!down) return
    const victim = nameFor(battle.id, { id: to, name: hurt.toName, number: hurt.toNumber })
    if (w === RING) {
      battle.overlay.tell(isMe ? 'The ring knocked you out' : `The ring knocked out ${victim}`, isMe)
      return
    }
    const attacker = nameFor(battle.id, { id: hurt.by, name: hurt.byName, number: hurt.byNumber })
    const line = `${attacker} knocked ${isMe ? 'you out' : `out ${victim}`} with ${weaponWithArticle(this.weaponById(w))}`
    battle.overlay.tell(line, isMe || hurt.by === battle.id)
  }

  fx(fx: WorldFx): void {
    const { battle } = this
    if (fx.id === battle.id || this.ended) return
    battle.people()?.acted(fx.id, fx.k)
    this.others.show(fx)
  }

  /** Call this when the player has left the room. */
  left(): void {
    this.battle.id = null
    this.battle.outbox.clear()
    this.others.clear()
    this.charges.clear()
    // The scene stays open for the next room, but what still burns or flies belongs to this one.
    this.battle.effects.dispose()
    this.change({ fights: false, hp: 100, down: false })
  }

  private readonly landed = (hits: number): void => {
    this.battle.overlay.markHit(220)
    this.foughtAt = this.battle.time
    this.change({ hits: this.tally.hits + hits })
  }

  private isOn(): boolean {
    return this.tally.fights && this.hands.up && !this.tally.down
  }

  private use(weapon: Weapon): void {
    this.battle.on = this.isOn()
    wield(weapon, this.battle, this.charges)
  }

  private suffer({ hp, harm, w, down, by, byName, byNumber }: WorldHurt): void {
    const { overlay, world } = this.battle
    const other = this.battle.other(by)
    const isRing = w === RING
    this.foughtAt = this.battle.time
    overlay.ache(isRing ? 0.18 : 0.35 + harm / 60)
    overlay.pointTo(isRing || !other ? null : bearingOf(world.me(), other))
    if (down || !isRing) playSound(down ? 'death' : 'pain', { volume: 0.8 })
    if (down) {
      const attacker = isRing ? 'the ring' : nameFor(this.battle.id, { id: by, name: byName, number: byNumber })
      this.fall = { by: attacker, backAt: now() + BACK_MS }
    }
    this.change({ hp, down: down || this.tally.down }, 'hurt')
  }

  private getUp(): void {
    this.battle.world.respawn()
    this.arms.refill()
    this.sunk = 0
    this.fall = { by: null, backAt: 0 }
    playSound('teleport', { volume: 0.6 })
  }

  private countDown(): void {
    const { overlay } = this.battle
    if (this.tally.down) overlay.fell(this.fall.by, Math.max(0, Math.ceil((this.fall.backAt - now()) / 1000)))
    else overlay.stands()
  }

  private change(news: Partial<FightTally>, reason: TallyReason = null): void {
    this.tally = { ...this.tally, ...news }
    const { hp, kos, down, hits } = this.tally
    Object.assign(this.root.dataset, { hp: Math.round(hp), kos, down: down ? 1 : 0, hits })
    this.battle.overlay.count(this.tally)
    for (const listener of this.listeners) {
      try {
        listener(this.tally, reason)
      } catch (error) {
        // An error in one listener must not silence the others.
        console.error(error)
      }
    }
  }
}
