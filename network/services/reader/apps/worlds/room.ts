// One place of a world: who is in it, what they say and do, and how their fights end.
import { now } from '#common/clock.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import type { FightAct, FightHit, JudgedHit } from '#games/rooms/world-room.ts'
import type { Tell } from '../../../../event-stream.ts'
import { Refused } from '../../../../service.ts'
import { type Careers, levelOf, worldRank } from './careers.ts'
import { judge } from './judge.ts'
import { distance, type Identity, type Member, newMember, tell } from './members.ts'

const HEAR = 30
const VOICE = 40
const SILENT_MS = 15_000
const PEOPLE_MS = 2000
const LINE_LENGTH = 200

/** In milliseconds. */
export interface WorldTimes {
  /** From a knockout until back on the feet. */
  back: number
  /** The parts of a round in the arena: the countdown, the time until the ring has closed, and the pause after it. */
  countdown: number
  round: number
  results: number
}

export class Room {
  readonly name: string
  readonly members = new Map<string, Member>()
  protected readonly careers: Careers
  protected readonly times: WorldTimes
  private moved = false
  private toldAt = 0

  constructor(name: string, careers: Careers, times: WorldTimes) {
    this.name = name
    this.times = times
    this.careers = careers
  }

  /**
   * Brings somebody in, or adds another line for them. The returned function removes the line and, with the last one,
   * the person.
   */
  join(identity: Identity, line: Tell): () => void {
    const member = this.members.get(identity.id) ?? newMember(identity)
    this.members.set(member.id, member)
    member.lines.add(line)
    line('looks', Object.fromEntries(this.others(member).map(({ id, look }) => [id, look])))
    line('you', this.youOf(member))
    line('people', this.rowsFor(member))
    return () => {
      member.lines.delete(line)
      if (member.lines.size === 0) this.leave(member)
    }
  }

  leave(member: Member): void {
    if (this.members.get(member.id) !== member) return
    this.members.delete(member.id)
    this.tellAll('gone', { id: member.id })
  }

  tellAll(event: string, data: unknown, to: Iterable<Member> = this.members.values()): void {
    for (const member of to) tell(member, event, data)
  }

  others(member: Member): Member[] {
    return [...this.members.values()].filter((other) => other !== member)
  }

  setLook(member: Member, look: unknown): void {
    member.look = look
    this.tellAll('look', { id: member.id, look }, this.others(member))
  }

  move(member: Member, pose: WorldPose): void {
    member.pose = pose
    this.moved = true
  }

  say(member: Member, text: string): void {
    const { id, name, number, pose } = member
    const line = { id, name, number, text: text.slice(0, LINE_LENGTH), x: pose?.x ?? 0, z: pose?.z ?? 0, at: now() }
    this.tellAll('say', line, [member, ...this.within(member, HEAR)])
  }

  speak(member: Member, piece: Readonly<Record<string, unknown>>): void {
    const { id, pose } = member
    this.tellAll('voice', { ...piece, id, x: pose?.x ?? 0, z: pose?.z ?? 0 }, this.within(member, VOICE))
  }

  act(member: Member, { hits, fx }: FightAct): JudgedHit[] {
    for (const effect of fx) {
      this.tellAll('fx', { ...effect, id: member.id }, this.others(member))
      if (!['swing', 'shot', 'flame', 'throw', 'mine'].includes(effect.k)) continue
      this.careers.of(member.id).uses++
    }
    return hits.map((hit) => this.hit(member, hit))
  }

  /** What somebody asks of the room's card table. */
  table(_member: Member, _request: Readonly<Record<string, unknown>>): object {
    throw new Refused(404, { error: 'Nobody deals cards here.' })
  }

  /** Moves the room on a little; called a few times a second. */
  tick(): void {
    for (const member of this.members.values()) {
      if (member.lines.size > 0 && now() - member.heardAt > SILENT_MS) this.leave(member)
      if (member.backAt !== null && now() >= member.backAt) this.standUp(member)
    }
    if (!this.moved && now() - this.toldAt < PEOPLE_MS) return
    this.moved = false
    this.toldAt = now()
    for (const member of this.members.values()) tell(member, 'people', this.rowsFor(member))
  }

  /** Takes health; `by` is null if it was nobody's doing. */
  protected harm(target: Member, harm: number, weapon: string, by: Member | null): void {
    target.hp = Math.max(0, target.hp - harm)
    const down = target.hp === 0
    if (down) {
      target.downs++
      // After a knockout they are even: the network's own players no longer hit back.
      target.hasStruck = false
      target.backAt = now() + this.times.back
      if (by) by.kos++
    }
    this.moved = true
    const [from, to] = [by, target].map((who) => ({ id: who?.id ?? null, name: who?.name, number: who?.number }))
    this.tellAll('hurt', {
      to: to?.id,
      toName: to?.name,
      toNumber: to?.number,
      hp: target.hp,
      w: weapon,
      harm,
      down,
      by: from?.id,
      byName: from?.name,
      byNumber: from?.number,
    })
    this.tellSelf(target)
    if (!by) return
    if (down) this.tellSelf(by)
    tell(by, 'rank', this.careers.hit(by.id, target.id, harm, down))
  }

  /** Whether the room's own rules let these two fight now. */
  protected mayHit(_from: Member, _target: Member | undefined): boolean {
    return true
  }

  protected weaponsOf(member: Member): { hands: readonly string[]; kit: Record<string, number> | null } {
    return { hands: worldRank(this.careers.of(member.id)).open, kit: null }
  }

  private hit(member: Member, hit: FightHit): JudgedHit {
    const target = this.members.get(hit.to)
    if (!this.mayHit(member, target)) return { error: 'They are not in this fight.' }
    if (!this.weaponsOf(member).hands.includes(hit.w)) return { error: 'That weapon is not yours yet.' }
    const judged = judge(member, target, hit)
    if (typeof judged === 'string' || !target) return { error: String(judged) }
    member.hasStruck = true
    this.harm(target, judged, hit.w, member)
    return { harm: judged }
  }

  private standUp(member: Member): void {
    member.backAt = null
    member.hp = 100
    this.moved = true
    this.tellSelf(member)
  }

  private tellSelf(member: Member): void {
    const { hp, backAt, kos, downs } = member
    tell(member, 'self', { hp, down: backAt !== null, kos, downs, back: backAt === null ? 0 : backAt - now() })
  }

  private within(member: Member, reach: number): Member[] {
    return this.others(member).filter(({ pose }) => distance(pose, member.pose) <= reach)
  }

  private youOf(member: Member) {
    const { id, signed, name, number, hp } = member
    const rank = signed ? worldRank(this.careers.of(id)) : null
    const arms = signed ? this.weaponsOf(member) : { hands: null, kit: null }
    return { id, signed, name, number, hear: HEAR, voice: VOICE, hp, fights: signed, rank, ...arms }
  }

  private rowsFor(member: Member): unknown[][] {
    return this.others(member).flatMap(({ id, name, number, pfp, pose, hp, backAt, signed }) => {
      if (!pose) return []
      const { x, y, z, yaw, anim, fight, weapon = '' } = pose
      const level = signed ? levelOf(this.careers.of(id)) : null
      return [[id, x, y, z, yaw, backAt === null ? anim : 'down', name, number, pfp, fight ? 1 : 0, hp, weapon, level]]
    })
  }
}
