// The connection to a world room, which the reader runs: who else is in this place, where they are, and what they do
// and say.
import { every, now } from '#common/clock.ts'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import { anything, bookOf, listOf, MISFIT, readAs, record, type Shape, text } from '#common/shape.ts'
import { dropReaderSession, openReaderSession } from '#people/reader/session.ts'
import { jsonPost, type ReaderAnswer, readAnswer } from '#reader/answer.ts'
import { type EventStream, listenToEvents } from '#reader/event-stream.ts'
import { type AvatarLook, normalizeAvatarLook } from '../looks/avatar-look.ts'
import { loadOwnLook, onOwnLookChange } from '../looks/own-look.ts'
import {
  ArenaState,
  BlockTournament,
  HuntFound,
  HuntPrize,
  SaidLine,
  TableState,
  WorldFx,
  WorldHurt,
  WorldRank,
  WorldSelf,
  WorldYou,
} from './events.ts'
import { Moves } from './moves.ts'
import { nameOrHandle, PersonRows, type WorldPose, withHandle } from './people.ts'
import { VoiceChunk } from './voice/chunk.ts'
import { canPlay } from './voice/player.ts'
import { Recording } from './voice/recording.ts'
import { Voices } from './voice/voices.ts'
import { type FightAct, JudgedHit, type WorldRoom, type WorldRoomHandlers } from './world-room.ts'

const TICK_MS = 100

/**
 * Returns at once, and connects in the background. Somebody who can't sign in can be seen, but can neither talk nor
 * fight.
 */
export const joinWorldRoom = (room: string, handlers: WorldRoomHandlers = {}): WorldRoom => new Joined(room, handlers)

const Look: Shape<AvatarLook | null> = (value) => (value ? normalizeAvatarLook(value) : null)
const Looks = bookOf(Look)
const LookChange = record({ id: text, look: Look })
const Gone = record({ id: text })
const JudgedHits = record({ hits: listOf(JudgedHit) })

const FINDING = 'Finding the others…'
const UNHEARD = 'Somebody is speaking, but this browser cannot play it.'
const VISITOR = 'Sign in to talk; visitors are seen, not heard.'

/** Returns the room's reason for refusing something, or null if it agreed. */
const refusalIn = ({ ok, status, body }: ReaderAnswer): string | null =>
  ok ? null : typeof body.error === 'string' && body.error !== '' ? body.error : `the network said ${status}`

const wordsOf = (error: unknown): string => plainErrorText(messageOf(error))

class Joined implements WorldRoom {
  readonly room: string
  private readonly handlers: WorldRoomHandlers
  private id: string | null = null
  /** The token of the reader's session. Null for a visitor; undefined until the sign-in has ended. */
  private token: string | null | undefined
  /** Whether the player has already been signed in again because the reader had lost their session. */
  private renewed = false
  private closed = false
  private looks: ReadonlyMap<string, AvatarLook | null> = new Map()
  private readonly moves = new Moves()
  private readonly voices: Voices
  private readonly recording: Recording
  private stream: EventStream | null = null
  private readonly stops: readonly (() => void)[]

  constructor(room: string, handlers: WorldRoomHandlers) {
    this.room = room
    this.handlers = handlers
    this.voices = new Voices((id, on) => handlers.onTalking?.(id, on))
    this.recording = new Recording(
      (message) => this.post('voice', message),
      (on) => handlers.onTalking?.(this.id ?? 'me', on),
    )
    this.stops = [every(TICK_MS, () => this.tick()), onOwnLookChange(() => void this.sendLook())]
    void this.connect()
  }

  me(): string | null {
    return this.id
  }

  move(pose: WorldPose): void {
    const isUrgent = this.moves.note(pose)
    if (!this.isJoined()) return
    // Don't leave the sending to the timer. On a slow phone, the timer may run so late that the room thinks the player
    // has left.
    const due = isUrgent ? this.moves.take(now()) : this.moves.due(now())
    if (due) void this.report(due)
  }

  async act(act: FightAct): Promise<readonly JudgedHit[] | null> {
    if (!this.isJoined() || !this.token) return null
    const answer = await this.post('act', act).catch(() => null)
    return answer?.ok ? (readAs(JudgedHits, answer.body)?.hits ?? []) : null
  }

  async table(request: object): Promise<Record<string, unknown>> {
    if (!this.isJoined()) return { error: 'Finding the table…' }
    if (!this.token) return { error: 'Open your wallet to sit at the table.' }
    try {
      const answer = await this.post('table', request)
      const error = refusalIn(answer)
      return error === null ? answer.body : { ...answer.body, error }
    } catch (error) {
      return { error: wordsOf(error) }
    }
  }

  async claim(prize: string): Promise<string | null> {
    if (!this.isJoined()) return FINDING
    if (!this.token) return 'Sign in to claim a prize.'
    // The room only accepts a claim from close by, so first tell it where the player is.
    await this.report(this.moves.take(now()))
    return this.ask('claim', { prize })
  }

  async say(line: string): Promise<string | null> {
    if (this.token === null) return VISITOR
    if (!this.isJoined()) return FINDING
    const said = line.trim()
    return said === '' ? null : this.ask('say', { text: said })
  }

  async talk(on: boolean): Promise<string | null> {
    if (!on) {
      this.recording.stop()
      return null
    }
    if (this.token === null) return VISITOR
    return this.isJoined() ? this.recording.start() : FINDING
  }

  listener(place: { x: number; z: number; yaw: number }): void {
    this.voices.listen(place)
  }

  close(): void {
    if (this.closed) return
    this.closed = true
    for (const stop of this.stops) stop()
    this.stream?.close()
    this.recording.stop()
    this.voices.close()
  }

  private isJoined(): boolean {
    return this.id !== null && !this.closed
  }

  private async connect(): Promise<void> {
    await this.signIn()
    if (this.closed) return
    const url = () => {
      const session = this.token ? `&session=${this.token}` : ''
      return `${hosts.reader}/api/chat/stream/world?room=${encodeURIComponent(this.room)}${session}`
    }
    this.stream = listenToEvents(url, {
      event: (name, data) => this.events.get(name)?.(data),
      lost: () => this.handlers.onTrouble?.('Finding the others again…'),
    })
  }

  private async signIn(): Promise<void> {
    const session = await openReaderSession().catch(() => null)
    this.token = session?.token ?? null
  }

  private readonly events = new Map<string, (data: unknown) => void>([
    reads('looks', Looks, (looks) => {
      this.looks = looks
    }),
    reads('look', LookChange, ({ id, look }) => {
      this.looks = new Map(this.looks).set(id, look)
    }),
    reads('you', WorldYou, (you) => void this.joined(you)),
    reads('people', PersonRows, (rows) =>
      this.handlers.onPeople?.(rows.map((row) => ({ ...withHandle(row), look: this.looks.get(row.id) ?? null }))),
    ),
    reads('rank', WorldRank, (rank) => this.handlers.onRank?.(rank)),
    reads('hurt', WorldHurt, (hurt) =>
      this.handlers.onHurt?.({
        ...hurt,
        byName: nameOrHandle(hurt.by, hurt.byName, hurt.byNumber),
        toName: nameOrHandle(hurt.to, hurt.toName, hurt.toNumber),
      }),
    ),
    reads('self', WorldSelf, (self) => this.handlers.onSelf?.(self)),
    reads('fx', WorldFx, (fx) => this.handlers.onFx?.(fx)),
    reads('prize', HuntPrize, (prize) => this.handlers.onPrize?.(prize)),
    reads('found', HuntFound, (found) =>
      this.handlers.onFound?.({ ...found, name: nameOrHandle(found.by, found.name, found.number) }),
    ),
    reads('prized', anything, (data) => this.handlers.onPrized?.(data)),
    reads('arena', ArenaState, (arena) =>
      this.handlers.onArena?.({
        ...arena,
        winner: arena.winner && withHandle(arena.winner),
        top: arena.top.map(withHandle),
      }),
    ),
    reads('table', TableState, (table) => this.handlers.onTable?.(table)),
    reads('tournament', BlockTournament, (tournament) => this.handlers.onTournament?.(tournament)),
    reads('say', SaidLine, (line) => this.handlers.onSay?.({ ...withHandle(line), mine: line.id === this.id })),
    reads('voice', VoiceChunk, (piece) => {
      // Some browsers, such as those on iPhones, can't play what other devices record.
      if (piece.end || piece.last) this.handlers.onTrouble?.(null)
      else if (piece.mime && !canPlay(piece.mime)) this.handlers.onTrouble?.(UNHEARD)
      this.voices.hear(piece)
    }),
    reads('gone', Gone, ({ id }) => {
      this.voices.stop(id)
      this.handlers.onGone?.(id)
    }),
  ])

  private async joined(you: WorldYou): Promise<void> {
    if (this.token && !you.signed && !this.renewed) {
      // The reader has lost the session, for example in a restart. Sign in again, or the player would become a visitor.
      this.renewed = true
      dropReaderSession()
      await this.signIn()
      this.stream?.reopen()
      return
    }
    if (you.signed) this.renewed = false
    this.id = you.id
    this.voices.range = you.voice
    this.moves.forget()
    this.handlers.onTrouble?.(null)
    this.handlers.onYou?.(you)
    if (you.signed && loadOwnLook()) void this.sendLook()
  }

  private tick(): void {
    if (this.isJoined()) void this.report(this.moves.due(now()))
  }

  private async report(pose: WorldPose | null): Promise<void> {
    if (!pose) return
    const { id } = this
    // If this report is lost, the next one replaces it.
    const answer = await this.post('move', pose).catch(() => null)
    if (!answer || answer.ok || this.id !== id || !refusalIn(answer)?.includes('open the room')) return
    // The device was asleep for so long that the room thinks the player has left. Only a new connection brings them
    // back.
    this.id = null
    this.stream?.reopen()
  }

  private async sendLook(): Promise<void> {
    if (this.isJoined() && this.token) await this.post('look', { look: loadOwnLook() }).catch(() => null)
  }

  /** Sends a request to the room. Returns null if the room agreed, or else what went wrong. */
  private ask(action: string, fields: object): Promise<string | null> {
    return this.post(action, fields).then(refusalIn, wordsOf)
  }

  private async post(action: string, fields: object): Promise<ReaderAnswer> {
    const init = jsonPost({ id: this.id, ...fields })
    const headers = new Headers(init.headers)
    if (this.token) headers.set('x-morvik-session', this.token)
    const url = `${hosts.reader}/api/world/${encodeURIComponent(this.room)}/${action}`
    return readAnswer(await request(url, { ...init, headers }))
  }
}

/** Pairs an event's name with its handler. Data that doesn't fit the shape is ignored. */
function reads<Value>(
  name: string,
  shape: Shape<Value>,
  tell: (value: Value) => void,
): [string, (data: unknown) => void] {
  const hear = (data: unknown) => {
    const read = shape(data)
    if (read !== MISFIT) tell(read)
  }
  return [name, hear]
}
