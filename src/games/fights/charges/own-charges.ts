// The player's own charges, flying or laid, and the fires that they light.
import type { Group } from 'three'
import { WEAPON_BEHAVIOUR, type WeaponBehaviour } from '../../arms/behaviour.ts'
import type { FightTarget } from '../../people/person-view.ts'
import { flatDistance, HIT_RADIUS } from '../aim.ts'
import { type Battle, pointOf } from '../battle.ts'
import type { Spot } from '../world.ts'
import { newChargeId } from './charge-id.ts'
import { flyingCharge, type LaidObject, laidCharge } from './charges.ts'

type Laid = Extract<WeaponBehaviour, { kind: 'laid' }>
export type Flying = Extract<WeaponBehaviour, { kind: 'thrown' | 'launched' }>

export const FIRE_RADIUS = 3.5
const FIRE_SECONDS = 5
/**
 * A fire hurts people at most 20 times: the first round is due when it starts, the last 4.75
 * seconds later, and after 5 seconds the fire is gone.
 */
const BURN_EVERY = 0.25
/**
 * The limit holds for each weapon separately, not for all laid charges together.
 */
const MAX_LAID = 3
const STUCK_SECONDS = 3
const DEFAULT_RADIUS = 6
const STOREY = 1.6

interface Flight {
  readonly weapon: string
  readonly behaviour: Flying
  readonly id: string
  readonly object: Group
  /** The charge's way through the air, with sixty points for each second. */
  readonly path: readonly Spot[]
  readonly begun: number
}

interface LaidCharge extends LaidObject {
  readonly weapon: string
  readonly behaviour: Laid
  readonly id: string
  readonly place: Spot
  readonly begun: number
}

interface Fire {
  readonly place: Spot
  readonly until: number
  /**
   * The battle time at which the next round of hits is due, not a count.
   */
  burns: number
}

export class OwnCharges {
  private readonly flights: Flight[] = []
  private readonly laid: LaidCharge[] = []
  private readonly fires: Fire[] = []

  constructor(private readonly battle: Battle) {}

  laidOf(weapon: string): number {
    return this.laid.filter((charge) => charge.weapon === weapon).length
  }

  throw(weapon: string, behaviour: Flying, path: readonly Spot[]): void {
    const object = flyingCharge(weapon)
    const { scene } = this.battle.world
    scene.add(object)
    this.battle.effects.expectBlast()
    this.flights.push({ weapon, behaviour, path, object, id: newChargeId(), begun: this.battle.time })
    // Puts the object on the first point of its path at once; otherwise it would stay at the
    // scene's origin until the next frame. Without fighters, this first step can't hit anybody.
    this.fly(this.flights.length - 1, [])
  }

  lay(weapon: string, behaviour: Laid, place: Spot): void {
    const { battle } = this
    const same = this.laid.filter((charge) => charge.weapon === weapon)
    // New charges go to the end of the list, so the first match is the oldest. Its 'unmine' goes
    // out before the 'mine' of the new charge.
    if (same[0] && same.length >= MAX_LAID) this.pickUp(same[0])
    const laid = laidCharge(weapon)
    laid.object.position.set(place.x, place.y, place.z)
    battle.world.scene.add(laid.object)
    battle.effects.expectBlast()
    const charge = { ...laid, weapon, behaviour, place, id: newChargeId(), begun: battle.time }
    this.laid.push(charge)
    battle.outbox.fx({ k: 'mine', w: weapon, t: pointOf(place), b: charge.id })
  }

  /** Sets off every laid charge of the weapon. */
  setOff(weapon: string): void {
    for (const charge of this.laid.filter((one) => one.weapon === weapon)) this.detonate(charge)
  }

  /** Removes all charges without setting them off. Fires that are already burning no longer hurt anybody. */
  clear(): void {
    for (const { object } of [...this.laid.splice(0), ...this.flights.splice(0)]) object.removeFromParent()
    this.fires.length = 0
  }

  frame(): void {
    const { flights, laid, fires, battle } = this
    if (flights.length + laid.length + fires.length === 0) return
    const fighters = battle.fighters()
    // Backwards, because `fly` may remove the flight at this index, and the ones still to come
    // must keep theirs. Flights go before fires, so a fire that is lit in this frame already burns
    // in it.
    for (let at = flights.length - 1; at >= 0; at--) this.fly(at, fighters)
    for (const charge of [...laid]) if (this.goesOff(charge, fighters)) this.detonate(charge)
    for (let at = fires.length - 1; at >= 0; at--) {
      const fire = fires[at]
      if (fire && battle.time >= fire.until) fires.splice(at, 1)
      else if (fire) this.burn(fire, fighters)
    }
  }

  /**
   * Places the flight by its age, not by counting frames: after 0.51 seconds, 0.51 * 60 = 30.6, so
   * it is 60% of the way from point 30 to point 31. Past the last point it stays there until its
   * wait is over.
   */
  private fly(at: number, fighters: readonly FightTarget[]): void {
    const flight = this.flights[at]
    if (!flight) return
    const { weapon, behaviour, path, object, begun } = flight
    const since = this.battle.time - begun
    const end = path.length - 1
    const step = Math.min(end, Math.floor(since * 60))
    const from = path[step]
    const to = path[Math.min(end, step + 1)]
    if (!from || !to) return
    const part = Math.min(1, since * 60 - step)
    object.position.set(
      from.x + (to.x - from.x) * part,
      from.y + (to.y - from.y) * part,
      from.z + (to.z - from.z) * part,
    )
    if (step < end) object.lookAt(to.x, to.y, to.z)
    const isSpear = weapon === 'spear'
    // Only spears and launched charges hit people on their way; other thrown charges pass through
    // them. At the end of the path nobody is hit any more, so a spear that is stuck does no harm.
    const hit = step < end && (isSpear || behaviour.kind === 'launched') && fighters.find((one) => meets(one, object))
    if (hit && isSpear) {
      this.battle.strike(hit, { w: weapon }, 200)
      this.battle.soundAt('hit', hit, 0.6)
      this.land(at)
    } else if (hit) this.end(at)
    else if (step === end && since >= waitOf(flight)) this.end(at)
  }

  private land(at: number): void {
    this.flights.splice(at, 1)[0]?.object.removeFromParent()
  }

  private end(at: number): void {
    const flight = this.flights[at]
    if (!flight) return
    const { weapon, behaviour, id, object } = flight
    const { x, y, z } = object.position
    const place = { x, y, z }
    this.land(at)
    // An end of 'stick' matches none of the cases below, so a spear that missed everybody just
    // disappears.
    const ends = behaviour.kind === 'launched' ? 'boom' : behaviour.ends
    if (ends === 'boom') this.blast(weapon, place, id)
    if (ends === 'fire') this.light(weapon, place)
    if (ends !== 'flash') return
    const { battle } = this
    battle.effects.flash(place)
    battle.outbox.fx({ k: 'flash', t: pointOf(place) })
    battle.soundAt('explosion', place, 0.6, 90)
  }

  private light(weapon: string, place: Spot): void {
    const { battle } = this
    battle.effects.fire(place, FIRE_RADIUS, FIRE_SECONDS)
    this.fires.push({ place, until: battle.time + FIRE_SECONDS, burns: battle.time })
    battle.tellBoom({ k: 'fire', w: weapon, ...place, r: FIRE_RADIUS, s: FIRE_SECONDS })
    battle.outbox.fx({ k: 'fire', t: pointOf(place), s: FIRE_SECONDS })
    battle.soundAt('fire', place, 0.9, 60)
  }

  private burn(fire: Fire, fighters: readonly FightTarget[]): void {
    if (this.battle.time < fire.burns) return
    // Counts on from the due time, not from the current time, so that late frames don't make the
    // rounds drift: a round due at 0.25 that runs at 0.26 is followed by one at 0.5.
    fire.burns += BURN_EVERY
    const { x, z } = fire.place
    for (const one of fighters)
      if (flatDistance(one, fire.place) <= FIRE_RADIUS + HIT_RADIUS)
        this.battle.outbox.hit({ to: one.id, w: 'molotov', at: { x, z } })
  }

  private blast(weapon: string, place: Spot, id: string): void {
    const { battle } = this
    const behaviour = WEAPON_BEHAVIOUR[weapon]
    const radius = (behaviour && 'radius' in behaviour && behaviour.radius) || DEFAULT_RADIUS
    battle.effects.blast(place, radius)
    battle.soundAt('explosion', place, 1.1, 160)
    battle.outbox.fx({ k: 'boom', w: weapon, t: pointOf(place), b: id })
    // The ache shrinks with the distance and ends at 2.5 times the radius. With a radius of 6 and
    // the player 3 away, `near` is 1 - 3 / 15 = 0.8, which gives an ache of 0.28.
    const near = 1 - flatDistance(battle.world.me(), place) / (2.5 * radius)
    if (near > 0) battle.overlay.ache(0.35 * near, 'least')
    const at = { x: place.x, z: place.z }
    for (const one of battle.fighters())
      if (flatDistance(one, place) <= radius + 0.5) battle.outbox.hit({ to: one.id, w: weapon, at, b: id })
    battle.tellBoom({ k: 'boom', w: weapon, ...place, r: radius })
  }

  /**
   * Also makes the light blink, so it has to run in every frame. The fuse doesn't wait for the
   * arming time, and a charge with neither fuse nor trigger never goes off by itself.
   */
  private goesOff(charge: LaidCharge, fighters: readonly FightTarget[]): boolean {
    const { fuse, arm = 0, trigger } = charge.behaviour
    const since = this.battle.time - charge.begun
    const isLate = fuse !== undefined && since > fuse - 1.5
    // At time 1.2 a slow light is on, because 1.2 / 0.5 rounds down to 2, which is even; at 1.7 it
    // is off. In the last 1.5 seconds of a fuse, it switches every 0.12 seconds.
    charge.light.visible = Math.floor(this.battle.time / (isLate ? 0.12 : 0.5)) % 2 === 0
    if (fuse !== undefined && since >= fuse) return true
    if (trigger === undefined || since < arm) return false
    const { place } = charge
    return fighters.some((one) => flatDistance(one, place) <= trigger && Math.abs(one.y - place.y) < STOREY)
  }

  private detonate(charge: LaidCharge): void {
    this.pickUp(charge)
    this.blast(charge.weapon, { ...charge.place, y: charge.place.y + 0.3 }, charge.id)
  }

  private pickUp(charge: LaidCharge): void {
    // The charge must still be in the list: for any other, `indexOf` gives -1, and `splice` would
    // take out the last one.
    this.laid.splice(this.laid.indexOf(charge), 1)
    charge.object.removeFromParent()
    this.battle.outbox.fx({ k: 'unmine', b: charge.id })
  }
}

/**
 * Returns how many seconds after the throw a charge goes off, or a thrown spear disappears. A charge that is in the air
 * at that moment goes off at the end of its flight.
 */
function waitOf({ behaviour, path }: Flight): number {
  if (behaviour.kind === 'launched') return 0
  // A spear with a path of 61 points flies for 60 / 60 = 1 second and stays stuck for 3, so it is
  // gone after 4.
  return behaviour.ends === 'stick' ? (path.length - 1) / 60 + STUCK_SECONDS : behaviour.fuse
}

const meets = (one: FightTarget, { position }: Group): boolean =>
  flatDistance(one, position) <= HIT_RADIUS + 0.15 && position.y >= one.y - 0.1 && position.y <= one.y + one.tall + 0.1
