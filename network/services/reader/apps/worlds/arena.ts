// The Arena: everybody whose fists are up plays the next round, a ring closes in, and the last one standing wins.
import { now } from '#common/clock.ts'
import type { ArenaState } from '#games/rooms/events.ts'
import type { FightAct, JudgedHit } from '#games/rooms/world-room.ts'
import { freeSpotNear } from '../../../../../src/apps/ravid/arena/walking.ts'
import type { Careers } from './careers.ts'
import { distance, isFighting, type Member, tell } from './members.ts'
import { Room, type WorldTimes } from './room.ts'
import type { Tournaments } from './tournaments.ts'

const MIN_PLAYERS = 2
const RADIUS = 40
/** The weapons that everybody gets, and how much ammunition for each. */
const KIT = { pistol: 60, shotgun: 24 }
const HANDS = ['fists', 'knife', ...Object.keys(KIT)]

/**
 * One player's part in a round. `place` and `how` stay null while they stand. The entry outlives
 * their leaving the room, so that the result can still be booked.
 */
interface Fighter {
  member: Member
  alive: boolean
  kills: number
  place: number | null
  how: string | null
  spawn: { x: number; z: number; yaw: number }
  ammo: Record<string, number>
}

/**
 * A room that goes from waiting to countdown, live, over and back to waiting. `tick` drives it, by
 * at most one change of phase a call. `fighters` holds who was ready when the round began; anybody
 * who comes later only watches until the next one. It is kept after the round for the results,
 * until the next start replaces it.
 */
export class Arena extends Room {
  private readonly tournaments: Tournaments
  private phase: 'waiting' | 'countdown' | 'live' | 'over' = 'waiting'
  private round = 0
  private startsAt = 0
  /**
   * In a live round this is when the ring has closed, and afterwards when the results go away. It
   * does not end a live round; only the number of fighters left does.
   */
  private endsAt = 0
  /**
   * Each row is a moment of the round: milliseconds since the start, x and z of the centre,
   * radius, and harm for each burn.
   */
  private ring: ArenaState['ring'] = []
  private fighters = new Map<string, Fighter>()
  private burnedAt = 0
  /**
   * The last state sent to each member, so that an unchanged one is not sent again.
   */
  private readonly told = new WeakMap<Member, string>()

  constructor(name: string, careers: Careers, times: WorldTimes, tournaments: Tournaments) {
    super(name, careers, times)
    this.tournaments = tournaments
  }

  override tick(): void {
    super.tick()
    const ready = [...this.members.values()].filter(isFighting)
    if (this.phase === 'waiting' && ready.length >= MIN_PLAYERS) {
      this.phase = 'countdown'
      this.startsAt = now() + this.times.countdown
    } else if (this.phase === 'countdown' && ready.length < MIN_PLAYERS) this.phase = 'waiting'
    else if (this.phase === 'countdown' && now() >= this.startsAt) this.start(ready)
    else if (this.phase === 'live') this.play()
    else if (this.phase === 'over' && now() >= this.endsAt) this.phase = 'waiting'
    for (const member of this.members.values()) this.tellState(member, ready.length)
  }

  override act(member: Member, act: FightAct): JudgedHit[] {
    const ammo = this.fighters.get(member.id)?.ammo
    for (const { k, w } of act.fx)
      if (ammo && w && ['shot', 'throw'].includes(k)) ammo[w] = Math.max(0, (ammo[w] ?? 0) - 1)
    return super.act(member, act)
  }

  protected override mayHit(from: Member, target: Member | undefined): boolean {
    // Both sides must be alive in a live round, so a missing target, an onlooker or somebody
    // already out cannot take part in a hit.
    return [from, target].every((who) => who && this.phase === 'live' && this.fighters.get(who.id)?.alive === true)
  }

  protected override weaponsOf() {
    return { hands: HANDS, kit: KIT }
  }

  protected override harm(target: Member, harm: number, weapon: string, by: Member | null): void {
    super.harm(target, harm, weapon, by)
    // The health is read after the base class has dealt with the harm. The ring has no `by`, so
    // nobody is credited with a kill for it.
    if (target.hp > 0) return
    const killer = by && this.fighters.get(by.id)
    if (killer) killer.kills++
    this.putOut(target.id, weapon)
  }

  private start(ready: readonly Member[]): void {
    this.phase = 'live'
    this.round++
    this.startsAt = now()
    this.burnedAt = now()
    const { round } = this.times
    this.endsAt = now() + round
    // For a round of 100 seconds, the ring stays at 40 until second 30, shrinks to 16 around (4,
    // -3) by second 60, and to nothing by second 100.
    this.ring = [
      [0, 0, 0, RADIUS, 2],
      [round * 0.3, 0, 0, RADIUS, 4],
      [round * 0.6, 4, -3, 16, 8],
      [round, 4, -3, 0, 50],
    ]
    this.fighters = new Map(
      ready.map((member, at) => {
        // Spreads the players evenly on a circle of 30, within the first ring of 40. With four
        // players the second gets a quarter turn, so about x 30 and z 0, before a free spot near
        // there is sought. Each gets a copy of the kit, because ammunition is counted down in
        // place.
        const angle = (at / ready.length) * 2 * Math.PI
        const spawn = { ...freeSpotNear(30 * Math.sin(angle), 30 * Math.cos(angle)), yaw: angle }
        member.hp = 100
        return [member.id, { member, alive: true, kills: 0, place: null, how: null, spawn, ammo: { ...KIT } }]
      }),
    )
  }

  private play(): void {
    // Leaving the room counts as going out. This has to come before the count below, or somebody
    // who left would keep the round going.
    for (const [id, { alive }] of this.fighters) if (alive && !this.members.has(id)) this.putOut(id, 'left')
    if (now() - this.burnedAt >= 1000) {
      // Adding a second instead of taking the present time keeps late ticks from slowing the burns
      // down.
      this.burnedAt += 1000
      this.burn()
    }
    if (this.alive().length <= 1) this.finish()
  }

  /** Harms everybody who is outside the ring; called once a second. */
  private burn(): void {
    const at = now() - this.startsAt
    // Finds the first row still to come; the one before it is where the ring is coming from. After
    // the last row both are that last row, so the ring stays closed.
    const next = this.ring.findIndex(([t]) => t > at)
    const [from, to] = next < 0 ? [this.ring.at(-1), this.ring.at(-1)] : [this.ring[next - 1], this.ring[next]]
    if (!from || !to) return
    // In a round of 100 seconds, second 45 is halfway between the rows at 30 and 60: the centre is
    // (2, -1.5) and the radius 28. The harm does not glide; it stays at the earlier row's 4.
    const part = Math.min(1, (at - from[0]) / Math.max(1, to[0] - from[0]))
    const [x, z, radius] = [1, 2, 3].map((i) => (from[i] ?? 0) + ((to[i] ?? 0) - (from[i] ?? 0)) * part)
    for (const { member } of this.alive())
      if (distance(member.pose, { x: x ?? 0, z: z ?? 0 }) > (radius ?? 0)) this.harm(member, from[4], 'ring', null)
  }

  private alive(): Fighter[] {
    return [...this.fighters.values()].filter(({ alive }) => alive)
  }

  private putOut(id: string, how: string): void {
    const fighter = this.fighters.get(id)
    if (!fighter?.alive) return
    // Counted while this fighter still stands: the first to go out of five gets place 5. A second
    // call for the same fighter returns above, so the first place and reason hold.
    fighter.place = this.alive().length
    fighter.alive = false
    fighter.how = how
  }

  private finish(): void {
    this.phase = 'over'
    this.endsAt = now() + this.times.results
    // The survivor has no place yet and is booked as first. Those who left during the round are
    // booked too.
    for (const { member, place, kills } of this.fighters.values())
      this.tournaments.book(member, { place: place ?? 1, kills })
    this.tournaments.tell(this)
  }

  private tellState(member: Member, ready: number): void {
    const own = this.fighters.get(member.id)
    const nameOf = ({ id, name, number }: Member) => ({ id, name, number })
    // Fighters who still stand have no place and rank as first; equal places are ordered by kills.
    const ranked = [...this.fighters.values()].sort((a, b) => (a.place ?? 1) - (b.place ?? 1) || b.kills - a.kills)
    const winner = this.phase === 'over' ? this.alive()[0] : undefined
    const state = {
      phase: this.phase,
      min: MIN_PLAYERS,
      ready,
      round: this.round,
      ring: this.ring,
      startsAt: this.startsAt,
      startedAt: this.startsAt,
      endsAt: this.endsAt,
      alive: this.alive().length,
      players: this.fighters.size,
      you: own
        ? { ...own, member: undefined, in: true }
        : { in: false, alive: false, kills: 0, place: null, how: null, spawn: null, ammo: null },
      winner: winner ? nameOf(winner.member) : null,
      top: ranked.map(({ member: who, place, kills }) => ({ ...nameOf(who), place: place ?? 1, kills })),
    }
    // Compared without the present time, which would make every tick look like a change. It is
    // added only to what is sent.
    const text = JSON.stringify(state)
    if (this.told.get(member) === text) return
    this.told.set(member, text)
    tell(member, 'arena', { ...state, now: now() })
  }
}
