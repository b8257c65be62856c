// What a screen gets from a world room, and what it can do there. `join-world-room.ts` makes one.
import { maybe, number, type Read, record, text } from '#common/shape.ts'
import type {
  ArenaState,
  BlockTournament,
  HuntFound,
  HuntPrize,
  TableState,
  WorldChatLine,
  WorldFx,
  WorldHurt,
  WorldRank,
  WorldSelf,
  WorldYou,
} from './events.ts'
import type { WorldPerson, WorldPose } from './people.ts'

export interface WorldRoomHandlers {
  /** Comes with every connection. */
  onYou?(you: WorldYou): void
  /** All the others. */
  onPeople?(people: WorldPerson[]): void
  onRank?(rank: WorldRank): void
  onHurt?(hurt: WorldHurt): void
  onSelf?(self: WorldSelf): void
  onFx?(fx: WorldFx): void
  onPrize?(prize: HuntPrize): void
  onFound?(found: HuntFound): void
  /** A prize reached the player's wallet. */
  onPrized?(data: unknown): void
  onArena?(arena: ArenaState): void
  onTable?(table: TableState): void
  onTournament?(tournament: BlockTournament): void
  onSay?(line: WorldChatLine): void
  onGone?(id: string): void
  /** A voice begins or ends; the player's own has their id, or "me" before that is known. */
  onTalking?(id: string, on: boolean): void
  /** What keeps the player from the others, or null once nothing does. */
  onTrouble?(words: string | null): void
}

/** A hit that the player seems to have made; the room judges it. */
export interface FightHit {
  to: string
  w: string
  /** Pellets that hit. */
  n?: number
  /** Centre of a blast or a fire. */
  at?: { x: number; z: number }
  /** The bomb's id. */
  b?: string
}

export interface FightAct {
  hand: string
  /** At most 12. */
  hits: readonly FightHit[]
  /** At most 16. */
  fx: readonly Omit<WorldFx, 'id'>[]
}

export const JudgedHit = record({ harm: maybe(number), error: maybe(text) })
export type JudgedHit = Read<typeof JudgedHit>

export interface WorldRoom {
  readonly room: string
  /** Call this in every frame: only what has changed is sent. */
  move(pose: WorldPose): void
  /** Returns the hits as the room judged them; null if it did not. */
  act(act: FightAct): Promise<readonly JudgedHit[] | null>
  /** The player's id; null while the room does not know them. */
  me(): string | null
  /** Asks something of the card table. If that fails, the answer has an `error`. */
  table(request: object): Promise<Record<string, unknown>>
  /** These three return in words what went wrong, or null. */
  claim(prize: string): Promise<string | null>
  say(text: string): Promise<string | null>
  talk(on: boolean): Promise<string | null>
  /** Sets where the player stands to hear voices. */
  listener(place: { x: number; z: number; yaw: number }): void
  close(): void
}
