// The room of a floor: who else is there, what they say, and the card table that the network deals.
import { readAs } from '#common/shape.ts'
import { TableState } from '#games/rooms/events.ts'
import { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import type { WorldRoom } from '#games/rooms/world-room.ts'
import type { SharedTable } from '../game.ts'
import { Company, FACINGS, floorPersonLabel } from './company.ts'
import type { Walker } from './walker.ts'

export interface Line {
  readonly key: number
  readonly who: string
  readonly text: string
  readonly mine: boolean
}

/** How long a line stays over somebody's head. */
const BUBBLE_MS = 6000
const KEPT_LINES = 6
export const LINE_LENGTH = 140

export class FloorRoom implements SharedTable {
  readonly company = new Company()
  lines: readonly Line[] = []
  /** Whether the room knows who the player is; null until the first room has answered. */
  signed: boolean | null = null
  private joined: WorldRoom | null = null
  /** The player's id in the room; null until the room has told it. */
  me: string | null = null
  private bubbles = new Map<string, { readonly text: string; readonly at: number }>()
  private said = 0
  private listeners: readonly Parameters<SharedTable['listen']>[0][] = []
  private readonly now: () => number
  private readonly tell: (text: string) => void

  constructor(now: () => number, tell: (text: string) => void) {
    this.now = now
    this.tell = tell
  }

  get room(): string | null {
    return this.joined?.room ?? null
  }

  join(floor: number): void {
    this.close()
    this.joined = joinWorldRoom(`casino-${floor}`, {
      onYou: ({ id, signed }) => {
        this.me = id
        this.signed = signed
      },
      onPeople: (people) => this.company.hear(people, this.me, this.now()),
      onSay: ({ id, mine, text, name, number }) => {
        const speaker = mine ? 'me' : id
        // Put the newest bubble at the end, so that it is drawn on top.
        this.bubbles.delete(speaker)
        this.bubbles.set(speaker, { text, at: this.now() })
        const line = { key: ++this.said, who: mine ? 'You' : floorPersonLabel({ name, number }), text, mine }
        this.lines = [...this.lines, line].slice(-KEPT_LINES)
      },
      onGone: (id) => {
        this.company.leave(id)
        this.bubbles.delete(id)
      },
      onTable: (state) => this.hear(state),
    })
    this.hear(null)
  }

  close(): void {
    this.joined?.close()
    this.joined = null
    this.me = null
    this.company.clear()
    this.bubbles.clear()
  }

  /**
   * Call this with every frame. A report is only sent if something has changed, or if none was sent for a few seconds.
   * `plays` is true at a game, where the player counts as seated.
   */
  report({ x, y, facing, moving, seat }: Walker, plays: boolean): void {
    const tiles = (pixels: number) => Math.round((pixels / 16) * 100) / 100
    const anim = plays || seat ? 'sit' : moving ? 'walk' : 'stand'
    this.joined?.move({ x: tiles(x), y: 0, z: tiles(y), yaw: FACINGS.indexOf(facing), anim })
  }

  /** The lines that still stand over people's heads, the oldest first. */
  speech(): readonly { readonly id: string; readonly text: string }[] {
    const now = this.now()
    for (const [id, { at }] of [...this.bubbles]) if (now - at > BUBBLE_MS) this.bubbles.delete(id)
    return [...this.bubbles].map(([id, { text }]) => ({ id, text }))
  }

  async say(text: string): Promise<void> {
    const line = text.trim().slice(0, LINE_LENGTH)
    const refusal = line && (await this.joined?.say(line))
    if (refusal) this.tell(/sign|session|open/i.test(refusal) ? 'Open your wallet to talk on the floor.' : refusal)
  }

  shout(text: string): void {
    if (this.signed) void this.joined?.say(text)
  }

  async ask(request: object): Promise<boolean> {
    const { joined } = this
    if (!joined) {
      this.tell('The table is not open yet.')
      return false
    }
    const { table, error } = await joined.table(request)
    // If the player has changed floors in the meantime, this is no longer their table.
    if (this.joined !== joined) return false
    const state = readAs(TableState, table)
    if (state) this.hear(state, true)
    if (typeof error !== 'string') return true
    this.tell(/session|sign|wallet/i.test(error) ? 'Open your wallet to sit at the table.' : error)
    return false
  }

  listen(hear: Parameters<SharedTable['listen']>[0]): void {
    this.listeners = [...this.listeners, hear]
  }

  /** Call this before the games are made again, so that the old ones no longer hear of the table. */
  forgetListeners(): void {
    this.listeners = []
  }

  private hear(state: TableState | null, isAnswer = false): void {
    for (const listener of this.listeners) listener(state, isAnswer)
  }
}
