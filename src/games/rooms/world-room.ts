// What a screen can do in a world room, and the news that it gets from the room. `join-world-room.ts` makes the
// connection.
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
  /** Called whenever a connection is made, also after a lost one. */
  onYou?(you: WorldYou): void
  /** Gets all the other people in the room. */
  onPeople?(people: WorldPerson[]): void
  onRank?(rank: WorldRank): void
  onHurt?(hurt: WorldHurt): void
  onSelf?(self: WorldSelf): void
  onFx?(fx: WorldFx): void
  onPrize?(prize: HuntPrize): void
  onFound?(found: HuntFound): void
  /** Called when the prize that the player found has been sent to them. */
  onPrized?(data: unknown): void
  onArena?(arena: ArenaState): void
  onTable?(table: TableState): void
  onTournament?(tournament: BlockTournament): void
  onSay?(line: WorldChatLine): void
  onGone?(id: string): void
  /**
   * Called when a voice begins or ends. For the player's own voice, `id` is the player's, or "me" if it is not known
   * yet.
   */
  onTalking?(id: string, on: boolean): void
  /**
   * Called with what is wrong with the connection or with a voice, as a sentence to show; null once nothing is wrong.
   */
  onTrouble?(words: string | null): void
}

/** A hit, as the player's device saw it. The room decides whether it counts. */
export interface FightHit {
  to: string
  w: string
  /** How many of a shotgun's pellets hit. */
  n?: number
  /** The centre of the blast or the fire that hit. */
  at?: { x: number; z: number }
  /** The id of the bomb or mine that hit. */
  b?: string
}

export interface FightAct {
  hand: string
  /** At most 12 hits. */
  hits: readonly FightHit[]
  /** At most 16 effects. */
  fx: readonly Omit<WorldFx, 'id'>[]
}

export const JudgedHit = record({ harm: maybe(number), error: maybe(text) })
export type JudgedHit = Read<typeof JudgedHit>

export interface WorldRoom {
  readonly room: string
  /** Call this in every frame. The pose is only sent if it has changed, or if nothing was sent for a few seconds. */
  move(pose: WorldPose): void
  /** Returns the hits as the room judged them; null if the room did not judge them. */
  act(act: FightAct): Promise<readonly JudgedHit[] | null>
  /** The player's id; null while the room does not know them. */
  me(): string | null
  /** Sends a request to the card table. If that fails, the answer has an `error`. */
  table(request: object): Promise<Record<string, unknown>>
  /** `claim`, `say` and `talk` return what went wrong, as a sentence to show, or null. */
  claim(prize: string): Promise<string | null>
  say(text: string): Promise<string | null>
  talk(on: boolean): Promise<string | null>
  /** Sets the place from which the player hears the voices of others. */
  listener(place: { x: number; z: number; yaw: number }): void
  close(): void
}
