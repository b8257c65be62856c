// Shows what the other players do, as told by the room, and plays each sound from its place. Other players are
// strangers, so there is a limit to how many effects are shown.
import type { Group } from 'three'
import type { Point, WorldFx } from '../rooms/events.ts'
import type { SoundName } from '../sound/sound-files.ts'
import { flatDistance } from './aim.ts'
import type { Battle } from './battle.ts'
import { flyingCharge, laidCharge } from './charges/charges.ts'
import { FIRE_RADIUS } from './charges/own-charges.ts'
import type { Spot } from './world.ts'

const MOST_LAID = 12
const LOOK_AFTER = 2
const FLASH_RADIUS = 14

const SHOTS: Readonly<Record<string, SoundName>> = {
  shotgun: 'shotgun',
  sniper: 'sniper',
  laser: 'laser',
  crossbow: 'crossbow',
  pistol: 'pistol',
}
const THROWS: Readonly<Record<string, SoundName>> = { rpg: 'rocket', launcher: 'launcher' }
/**
 * How fast a thrown charge is pulled down, by weapon. With 0 it flies straight, and a weapon that
 * isn't listed gets 9.8.
 */
const FALLS: Readonly<Record<string, number>> = { rpg: 0, launcher: 5 }

const spot = ([x, y, z]: Point): Spot => ({ x, y, z })

type Show = (fx: WorldFx) => void

export class OthersEffects {
  /** The charges that lie in the scene, by owner and then by id. An owner's oldest charge comes first. */
  private readonly laid = new Map<string, Map<string, Group>>()
  private lookedAt = 0

  constructor(private readonly battle: Battle) {}

  show(fx: WorldFx): void {
    this.kinds[fx.k](fx)
  }

  /** Removes the charges of players who have left. */
  frame(): void {
    const { battle, laid } = this
    // `lookedAt` is on the battle's clock, so the search for absent owners runs at most once in
    // two seconds of fight time.
    if (laid.size === 0 || battle.time - this.lookedAt < LOOK_AFTER) return
    this.lookedAt = battle.time
    for (const owner of [...laid.keys()]) if (!battle.other(owner)) this.clearOf(owner)
  }

  clear(): void {
    for (const owner of [...this.laid.keys()]) this.clearOf(owner)
  }

  private readonly kinds: Readonly<Record<WorldFx['k'], Show>> = {
    swing: ({ id, w }) => {
      // This news carries no place, so the sound comes from where the player stands now, and there
      // is none if they can't be found.
      const from = this.battle.other(id)
      if (from) this.battle.soundAt(w === 'fists' ? 'swing' : 'slash', from, 0.6, 25)
    },
    shot: ({ w = '', f, t }) => {
      if (!f || !t) return
      const from = spot(f)
      const to = spot(t)
      this.battle.effects.tracer(from, to, w === 'laser')
      this.battle.soundAt(SHOTS[w] ?? 'rifle', from, 0.8, 110)
      if (w !== 'crossbow') this.hole(from, to)
    },
    flame: ({ f, d }) => {
      if (!f || !d) return
      this.battle.effects.flame(spot(f), spot(d))
      this.battle.soundAt('fire', spot(f), 0.5, 40)
    },
    // News without both ends is ignored. The flight takes at least 0.05 s, even if the news says
    // zero or less.
    throw: ({ w = 'grenade', f, t, s = 0.6 }) => {
      if (!f || !t) return
      this.throw(w, spot(f), spot(t), Math.max(0.05, s))
    },
    boom: ({ id, w, t, b }) => {
      if (!t) return
      const { battle } = this
      const place = spot(t)
      battle.effects.blast(place, w === 'rpg' ? 7 : 6)
      battle.soundAt('explosion', place, 1.1, 160)
      // The ache fades from full at the blast to none at 15 units. At 5 units, `near` is 2/3 and
      // the ache 0.2.
      const near = 1 - flatDistance(battle.world.me(), place) / 15
      if (near > 0) battle.overlay.ache(0.3 * near, 'least')
      if (b) this.pickUp(id, b)
    },
    fire: ({ t, s }) => {
      if (!t) return
      // A missing or zero time becomes 5 seconds, and a longer one is cut to 8.
      this.battle.effects.fire(spot(t), FIRE_RADIUS, Math.min(8, s || 5))
      this.battle.soundAt('fire', spot(t), 0.8, 60)
    },
    mine: ({ id, w = 'proxmine', t, b }) => {
      if (!t || !b) return
      // If the owner lays the same id again, the old object must go first, or it would stay in the
      // scene with no entry to remove it by. This may also delete the owner's map, so the map is
      // looked up only afterwards.
      this.pickUp(id, b)
      const { object } = laidCharge(w)
      object.position.set(...t)
      this.battle.world.scene.add(object)
      const own = this.laid.get(id) ?? new Map<string, Group>()
      this.laid.set(id, own.set(b, object))
      // A Map keeps the order of insertion, so the first key is the oldest charge. It goes when
      // the owner lays a thirteenth.
      const [oldest] = own.keys()
      if (own.size > MOST_LAID && oldest !== undefined) this.pickUp(id, oldest)
    },
    unmine: ({ id, b }) => {
      if (b) this.pickUp(id, b)
    },
    flash: ({ t }) => {
      if (!t) return
      const place = spot(t)
      this.battle.effects.flash(place)
      this.battle.soundAt('explosion', place, 0.6, 90)
      if (this.battle.on) this.dazzle(place)
    },
  }

  /**
   * The news gives only the two ends of a shot, so the ray is cast again here to find the surface
   * and its normal. A hole appears only if that surface is within 0.4 of the reported end: after a
   * shot of 10 units, a wall at 10.2 gets one, and a wall at 9.5 doesn't.
   */
  private hole(from: Spot, to: Spot): void {
    const x = to.x - from.x
    const y = to.y - from.y
    const z = to.z - from.z
    const length = Math.hypot(x, y, z)
    if (length === 0) return
    const way = { x: x / length, y: y / length, z: z / length }
    const surface = this.battle.world.surface(from, way, length + 0.4)
    if (surface && Math.abs(surface.t - length) < 0.4) this.battle.holes.shot(from, way, surface)
  }

  private throw(weapon: string, from: Spot, to: Spot, seconds: number): void {
    const object = flyingCharge(weapon)
    // The height of the arc above the straight line at half-way, from g·t²/8. One second at 9.8
    // gives 1.225. The factor 4 · part · (1 - part) below is 1 in the middle and 0 at both ends.
    const bow = ((FALLS[weapon] ?? 9.8) * seconds ** 2) / 8
    const at = (part: number) =>
      [
        from.x + (to.x - from.x) * part,
        from.y + (to.y - from.y) * part + bow * 4 * part * (1 - part),
        from.z + (to.z - from.z) * part,
      ] as const
    this.battle.effects.expectBlast()
    this.battle.effects.add(object, seconds, (part) => {
      object.position.set(...at(part))
      // Looking at a point slightly further along the path keeps the nose on the curve.
      object.lookAt(...at(part + 0.02))
    })
    this.battle.soundAt(THROWS[weapon] ?? 'throw', from, 0.7, 60)
  }

  /** Blinds the player if a flash is near and they face it. Very close to the flash, looking away doesn't help. */
  private dazzle(place: Spot): void {
    const me = this.battle.world.me()
    const away = flatDistance(place, me)
    if (away > FLASH_RADIUS) return
    // How far the flash lies along the player's view. At yaw 0 the view goes towards -z, so a
    // flash 6 units that way gives 6, and one behind gives a negative number.
    const ahead = -(place.x - me.x) * Math.sin(me.yaw) - (place.z - me.z) * Math.cos(me.yaw)
    // This is the cosine of the angle to the flash; very close by, the division would be unstable
    // or by zero. From 4 units on, it must exceed 0.35, about 70 degrees to either side. Facing a
    // flash at 7 units dazzles by 0.725.
    const facing = away < 0.5 ? 1 : ahead / away
    if (away < 4) this.battle.overlay.dazzle(1)
    else if (facing > 0.35) this.battle.overlay.dazzle(0.85 * (1 - away / FLASH_RADIUS) + 0.3)
  }

  /**
   * Removes a charge from the scene. `owner` has to be the sender of the news, so that nobody can remove another
   * player's charge.
   */
  private pickUp(owner: string, charge: string): void {
    const own = this.laid.get(owner)
    own?.get(charge)?.removeFromParent()
    own?.delete(charge)
    // Dropping empty maps lets `frame` return at once when nothing is laid.
    if (own?.size === 0) this.laid.delete(owner)
  }

  private clearOf(owner: string): void {
    for (const object of this.laid.get(owner)?.values() ?? []) object.removeFromParent()
    this.laid.delete(owner)
  }
}
