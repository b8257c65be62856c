// The network's own players, so that nobody has to test a room alone: they walk about, talk, and hit back.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { type Draw, hashUtf16, mulberry32 } from '#common/seeded.ts'
import { defaultAvatarLook } from '#games/looks/default-look.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import { Ground } from './ground.ts'
import { distance, isFighting, type Member, newMember } from './members.ts'
import type { Room } from './room.ts'
import { smallTalk } from './small-talk.ts'

const NAMES = ['Mira', 'Otto', 'Juno', 'Pavel', 'Ines', 'Tariq', 'Wren', 'Kofi', 'Lotte', 'Sven', 'Aiko', 'Bram']
const SPEED = 2
const CATCH_UP_SPEED = 4.5
const CATCH_UP_BEYOND = 8
/** Somebody who is farther behind than this has lost the guest, and comes in again. */
const LOST = 25
/** How far from a guest they come in, at least, so that nobody lands on their toes. */
const ASIDE = 1.8
const PUNCH = 2.2
const SHOT = 14

export interface Walker {
  member: Member
  next: Draw
  /** Where they are on their way to. */
  goal: Readonly<{ x: number; z: number }>
  /** Until when they do nothing but walk. */
  busyUntil: number
  talksAt: number
}

export class Company {
  protected readonly room: Room
  protected readonly lines: readonly string[]
  private readonly ground: Ground
  private walkers: Walker[] = []
  private said = ''
  private steppedAt = now()

  constructor(room: Room) {
    this.room = room
    this.lines = smallTalk(room.name)
    this.ground = new Ground(room.name)
  }

  /** Moves everybody on. There are `count` of them while a real person is here, and none in an empty room. */
  step(count: number): void {
    const guest = [...this.room.members.values()].find(({ lines, pose }) => lines.size > 0 && pose)
    const wanted = guest ? count : 0
    if (guest?.pose) this.ground.remember(guest.pose)
    for (const { member } of this.walkers.splice(wanted)) this.room.leave(member)
    while (guest && this.walkers.length < wanted) {
      const walker = this.arrive(this.walkers.length, guest)
      if (!walker) break
      this.walkers.push(walker)
    }
    const seconds = Math.min(1, (now() - this.steppedAt) / 1000)
    this.steppedAt = now()
    for (const walker of this.walkers) {
      this.walk(walker, guest, seconds)
      this.fight(walker)
      this.talk(walker)
    }
  }

  private arrive(at: number, guest: Member): Walker | null {
    const name = `${NAMES[at % NAMES.length]}${at < NAMES.length ? '' : ` ${Math.floor(at / NAMES.length) + 1}`}`
    const next = mulberry32(hashUtf16(`${this.room.name}/${name}`))
    const pose = this.start(guest, next)
    if (!pose) return null
    const member = newMember({ id: this.idOf(name), signed: true, name, number: null, pfp: null })
    this.room.members.set(member.id, member)
    this.room.setLook(member, at % 3 === 2 ? null : defaultAvatarLook(name))
    this.room.move(member, pose)
    return { member, next, goal: pose, busyUntil: 0, talksAt: now() + 4000 * (at + 1) }
  }

  protected idOf(name: string): string {
    return addressOf(publicKeyOf(sha256(utf8(`company/${name}`))))
  }

  /** Where and how somebody comes in; null while there is no room for them. */
  protected start(guest: Member, next: Draw): WorldPose | null {
    const spot = guest.pose && this.ground.beside(guest.pose, ASIDE, next)
    const y = this.ground.onward(spot ?? { x: 0, z: 0 })?.y ?? 0
    return spot && { x: spot.x, z: spot.z, y, yaw: 0, anim: 'stand', fight: true, weapon: 'fists' }
  }

  protected walk(walker: Walker, guest: Member | undefined, seconds: number): void {
    const { member, next } = walker
    const { pose } = member
    if (!pose || !guest?.pose || member.backAt !== null) return
    const behind = distance(pose, guest.pose)
    if (behind > LOST) {
      this.room.move(member, this.start(guest, next) ?? pose)
      return
    }
    const onward = this.ground.onward(pose)
    if (behind > CATCH_UP_BEYOND && onward) walker.goal = onward
    const speed = behind > CATCH_UP_BEYOND ? CATCH_UP_SPEED : SPEED
    const { x, z } = this.ground.step(pose, walker.goal, speed * seconds)
    const went = distance({ x, z }, pose)
    // They have arrived, or a wall is in the way.
    if (went < 0.3 * speed * seconds) walker.goal = this.ground.stroll(pose, next)
    const isStill = went < 0.01
    const yaw = isStill ? pose.yaw : Math.atan2(pose.x - x, pose.z - z)
    this.room.move(member, { ...pose, x, z, y: onward?.y ?? pose.y, yaw, anim: isStill ? 'stand' : 'walk' })
  }

  /**
   * Attacks the nearest person whose fists are up, and misses now and then. Guests who only look around are left in
   * peace.
   */
  protected fight(walker: Walker): void {
    const { member, next } = walker
    if (now() < walker.busyUntil || !isFighting(member) || !member.pose) return
    const target = this.room
      .others(member)
      .filter((other) => isFighting(other) && this.isFair(other) && distance(other.pose, member.pose) < SHOT)
      .filter((other) => other.pose && member.pose && this.ground.isOpen(member.pose, other.pose))
      .sort((a, b) => distance(a.pose, member.pose) - distance(b.pose, member.pose))[0]
    if (!target?.pose) return
    walker.busyUntil = now() + 900 + 900 * next()
    const w = distance(target.pose, member.pose) < PUNCH ? 'fists' : 'pistol'
    const hits = next() < 0.6 ? [{ to: target.id, w }] : []
    const [from, to] = [member.pose, target.pose].map(({ x, y, z }) => [x, y + 1.4, z] as const)
    const effect =
      w === 'fists' || !from || !to ? ({ k: 'swing', w } as const) : ({ k: 'shot', w, f: from, t: to } as const)
    member.pose = { ...member.pose, weapon: w }
    this.room.act(member, { hand: w, hits, fx: [effect] })
  }

  /** Outside the arena they only hit back, and leave each other in peace. */
  private isFair({ lines, hasStruck }: Member): boolean {
    return this.room.name === 'arena' || (lines.size > 0 && hasStruck)
  }

  private talk(walker: Walker): void {
    if (now() < walker.talksAt) return
    walker.talksAt = now() + 15_000 + 20_000 * walker.next()
    // Don't let anybody repeat what was said right before.
    const fresh = this.lines.filter((line) => line !== this.said)
    this.said = fresh[Math.floor(walker.next() * fresh.length)] ?? ''
    this.room.say(walker.member, this.said)
  }
}
