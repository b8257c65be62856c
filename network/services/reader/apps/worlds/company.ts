// Players of the network's own, so that nobody has to test a room alone: they walk about, talk, and hit back.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { type Draw, hashUtf16, mulberry32 } from '#common/seeded.ts'
import { defaultAvatarLook } from '#games/looks/default-look.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import { distance, isFighting, type Member, newMember } from './members.ts'
import type { Room } from './room.ts'

const NAMES = ['Mira', 'Otto', 'Juno', 'Pavel', 'Ines', 'Tariq', 'Wren', 'Kofi', 'Lotte', 'Sven', 'Aiko', 'Bram']
const LINES = [
  'Hello there.',
  'Nice weather for a block.',
  'Have you seen a prize here?',
  'Hands up, if you dare.',
  'I was first here.',
]
const SPEED = 2
const PUNCH = 2.2
const SHOT = 14

export interface Walker {
  member: Member
  next: Draw
  /** Where they are on their way to. */
  goal: { x: number; z: number }
  /** Until when they only walk. */
  busyUntil: number
  talksAt: number
}

export class Company {
  protected readonly room: Room
  protected readonly lines: readonly string[] = LINES
  private walkers: Walker[] = []
  private said = ''
  private steppedAt = now()

  constructor(room: Room) {
    this.room = room
  }

  /** Moves them all on. There are so many while somebody real is here, and none in an empty room. */
  step(count: number): void {
    const guest = [...this.room.members.values()].find(({ lines, pose }) => lines.size > 0 && pose)
    const wanted = guest ? count : 0
    for (const { member } of this.walkers.splice(wanted)) this.room.leave(member)
    while (this.walkers.length < wanted) this.walkers.push(this.arrive(this.walkers.length, guest))
    const seconds = Math.min(1, (now() - this.steppedAt) / 1000)
    this.steppedAt = now()
    for (const walker of this.walkers) {
      this.walk(walker, guest, seconds)
      this.fight(walker)
      this.talk(walker)
    }
  }

  private arrive(at: number, guest: Member | undefined): Walker {
    const name = `${NAMES[at % NAMES.length]}${at < NAMES.length ? '' : ` ${Math.floor(at / NAMES.length) + 1}`}`
    const next = mulberry32(hashUtf16(`${this.room.name}/${name}`))
    const member = newMember({ id: this.idOf(name), signed: true, name, number: null, pfp: null })
    this.room.members.set(member.id, member)
    this.room.setLook(member, at % 3 === 2 ? null : defaultAvatarLook(name))
    this.room.move(member, this.start(guest, next))
    return { member, next, goal: near(guest, next), busyUntil: 0, talksAt: now() + 4000 * (at + 1) }
  }

  protected idOf(name: string): string {
    return addressOf(publicKeyOf(sha256(utf8(`company/${name}`))))
  }

  /** Where and how somebody comes in. */
  protected start(guest: Member | undefined, next: Draw): WorldPose {
    const y = guest?.pose?.y ?? 0
    return { ...near(guest, next), y, yaw: 0, anim: 'stand', fight: true, weapon: 'fists' }
  }

  protected walk(walker: Walker, guest: Member | undefined, seconds: number): void {
    const { member, next } = walker
    const { pose } = member
    if (!pose || member.backAt !== null) return
    const away = distance(pose, walker.goal)
    if (away < 0.3 || distance(walker.goal, guest?.pose ?? null) > 12) walker.goal = near(guest, next)
    const part = Math.min(1, (SPEED * seconds) / Math.max(0.01, away))
    const dx = walker.goal.x - pose.x
    const dz = walker.goal.z - pose.z
    const y = guest?.pose?.y ?? pose.y
    this.room.move(member, {
      ...pose,
      x: pose.x + dx * part,
      z: pose.z + dz * part,
      y,
      yaw: Math.atan2(-dx, -dz),
      anim: 'walk',
    })
  }

  /** Only who has their hands up is fought, now and then missed; a guest who only looks around is left in peace. */
  protected fight(walker: Walker): void {
    const { member, next } = walker
    if (now() < walker.busyUntil || !isFighting(member) || !member.pose) return
    const target = this.room
      .others(member)
      .filter((other) => isFighting(other) && this.isFair(other) && distance(other.pose, member.pose) < SHOT)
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

  private isFair({ lines, hasStruck }: Member): boolean {
    return lines.size === 0 || hasStruck || this.room.name === 'arena'
  }

  private talk(walker: Walker): void {
    if (now() < walker.talksAt) return
    walker.talksAt = now() + 15_000 + 20_000 * walker.next()
    // Nobody repeats what was said right before.
    const fresh = this.lines.filter((line) => line !== this.said)
    this.said = fresh[Math.floor(walker.next() * fresh.length)] ?? ''
    this.room.say(walker.member, this.said)
  }
}

function near(guest: Member | undefined, next: Draw): { x: number; z: number } {
  const angle = 2 * Math.PI * next()
  const away = 2 + 5 * next()
  return { x: (guest?.pose?.x ?? 0) + away * Math.sin(angle), z: (guest?.pose?.z ?? 0) + away * Math.cos(angle) }
}
