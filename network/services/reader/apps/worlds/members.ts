// Somebody in a world room, and the line by which they hear of it.
import { now } from '#common/clock.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import type { Tell } from '../../../../event-stream.ts'

export interface Identity {
  /** The address, or something random for a visitor. */
  id: string
  signed: boolean
  name: string | null
  number: number | null
  pfp: string | null
}

export interface Member extends Identity {
  /** One for each window that the person is here with; none for the network's own players. */
  readonly lines: Set<Tell>
  look: unknown
  /** Null until they said where they are. */
  pose: WorldPose | null
  heardAt: number
  hp: number
  /** When they get up again; null while they are on their feet. */
  backAt: number | null
  /** Whether they have hit anybody here; a blow at the air does not count. */
  hasStruck: boolean
  kos: number
  downs: number
  /** Prizes that they have in sight. */
  readonly sees: Set<string>
}

export const newMember = (identity: Identity): Member => ({
  ...identity,
  lines: new Set(),
  look: null,
  pose: null,
  heardAt: now(),
  hp: 100,
  backAt: null,
  hasStruck: false,
  kos: 0,
  downs: 0,
  sees: new Set(),
})

export const tell = (member: Member, event: string, data: unknown): void => {
  for (const line of member.lines) line(event, data)
}

export const isFighting = ({ signed, pose, backAt }: Member): boolean =>
  signed && backAt === null && pose?.fight === true

/** The distance on the ground; infinite if one of them has no place yet. */
export function distance(a: { x: number; z: number } | null, b: { x: number; z: number } | null): number {
  return a && b ? Math.hypot(a.x - b.x, a.z - b.z) : Number.POSITIVE_INFINITY
}
