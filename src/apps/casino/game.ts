// What a game of the casino is, and what the house lends it. README.md tells how to add one.
import type { TableState } from '#games/rooms/events.ts'
import type { ChainTip } from './chips/chain-tip.ts'
import type { Box, Pen } from './draw/base/pen.ts'
import type { FloorScene } from './draw/floors/scene.ts'
import type { PlayArea } from './draw/games/view.ts'
import type { HandPose } from './draw/people/hand.ts'
import type { FloorThing } from './floor/records.ts'
import type { Below } from './rules/draws.ts'
import type { SoundName } from './sound/effects.ts'

/** Made once for each open casino and player. A game's state stays inside; its views share it. */
export type Game = (house: House) => {
  /** By the `use.game` of the things that open them. */
  readonly views: Readonly<Record<string, View>>
  /** What closing now gives back. Kept on the device as it changes, so that an app that ends in the middle loses no stake. */
  owed?(): Holdings
  /** What its table or board shows to those who walk by. */
  outside?(now: number): Partial<FloorScene>
  /** Why its player may not leave the floor now; null when they may. */
  stay?(): string | null
}

export interface View {
  enter(thing: FloorThing): void
  /** With every frame. A delay is a time that is looked at here, never a timer: who leaves takes no running clock along. */
  draw(pen: Pen, area: PlayArea, now: number): void
  /** In the picture that was drawn last; the first one that lies under the hand counts. */
  spots(): readonly Spot[]
  /** Strokes that begin on no spot, at once and with their time: a ball is rolled, a wheel pulled round. */
  pointer?(stroke: Stroke): void
  /** Under the picture, before "Leave". Read after each frame. */
  buttons?(): readonly Button[]
  /** A block came while this was watched. */
  block?(tip: BlockHeader): void
  /** Dollars laid out but not taken yet: they can't be laid out twice. */
  aside?(): number
  /** Settles what runs and gives back the rest; `owed` is nothing afterwards, but for what stays on a table. */
  leave(): void
}

/** A place in the picture that the hand works with: it takes chips, gives them back, or is pressed. */
export interface Spot extends Box {
  /** Puts chips down and answers how many dollars it took; it has said why when that is less. */
  place?(dollars: number): number
  /** Dollars that lie here. */
  readonly on?: number
  /** Gives them back, and answers how many. */
  take?(): number
  press?(): void
  /** Of a button that is drawn down while it is pressed: see `House.pressed`. */
  readonly id?: string
  /** The face of a button, where the hand comes down; else the middle. */
  readonly cap?: Box
  /** How the hand looks over it, when it does more than point. */
  readonly pose?: HandPose
}

export interface Button {
  readonly label: string
  press(): void
  /** The main one is the next step of the game, a quiet one takes something back. */
  readonly kind?: 'main' | 'quiet'
  readonly off?: boolean
}

/** What a finger or the mouse does, in the picture's pixels. A mouse moves without having gone down, too. */
export interface Stroke {
  readonly kind: 'down' | 'move' | 'up'
  readonly x: number
  readonly y: number
  /** When it happened, by the same clock as `draw`. */
  readonly at: number
  readonly touch: boolean
}

export interface Holdings {
  /** Play chips, in dollars with tenths. */
  readonly dollars: number
  /** Of the arcade. */
  readonly tickets?: number
}

/** What the casino does for its games. Dollars have tenths at most. */
export interface House {
  /** Whose chips these are: the wallet's identity address, or "guest". When it changes, all games are made anew. */
  readonly identity: string
  /** Aborted when the casino closes: whatever a game started outside of `draw` ends with it. */
  readonly closed: AbortSignal
  /** The clock that `draw` is told, in milliseconds. */
  now(): number
  /** Pixels of the page for one of the picture. */
  scale(): number

  /** What the player can still lay out: not what is in the hand, or laid out already. */
  available(): number
  /** Takes a stake. Without the chips for it, says so and answers false. */
  take(dollars: number): boolean
  /** Pays, stakes included. */
  give(dollars: number): void
  giveTickets(tickets: number): void
  /** Has the network keep a copy of the player's chips now, not at the next turn: after a purchase. */
  copy(): void

  /** The only source of chance: a fair whole number from 0 to n - 1. */
  readonly below: Below

  /** One line over the picture, for three seconds. */
  tell(text: string): void
  /** To everybody on the floor, when the player can talk there. */
  shout(text: string): void
  /**
   * A net win: its chips fly to the player's. From $500 on the floor hears of it where the game doesn't tell it in words of its
   * own; `where`: "roulette", "the money wheel".
   */
  won(net: number, where?: string): void
  sound(name: SoundName): void

  readonly hand: Hand
  /** The id of the button that is being pressed, to draw it down. */
  pressed(): string | null

  /** Back to the floor, as "Leave" does. */
  leave(): void
  readonly chain: ChainTip
  readonly table: SharedTable
}

/** The drawn hand that stands in for the pointer. Chips in it are not spent. */
export interface Hand {
  pose: HandPose
  readonly held: readonly number[]
  /** Whether a mouse points there. */
  isOver(place: Box): boolean
  /** Takes one chip from the rack; says why when it can't. */
  takeChip(value: number): void
  /** Puts all chips back; silently where nobody pressed for it. */
  empty(silent?: boolean): void
  /** Glides there. */
  goTo(x: number, y: number): void
  /** Is there at once, as with a mouse or a ball in it. */
  jumpTo(x: number, y: number): void
  /** A short motion; `at` may lie ahead, while it still glides. */
  move(motion: Motion, at?: number): void
  /** Shows chips worth so much on their way to a place, and drops them there. */
  carry(dollars: number, x: number, y: number): void
  /** Another picture of the hands' sheet in its place, such as "ticket"; its upper left corner, and how long. */
  show(picture: string, x: number, y: number, ms?: number): void
}
export type Motion = 'press' | 'wave' | 'shake' | 'bop'

export interface BlockHeader {
  readonly height: number
  readonly hash: string
  /** In unix seconds. */
  readonly time: number | null
}

/** The blocks by which race book and lotto draw. */
export interface Chain {
  readonly tip: BlockHeader | null
  /** When that block came in, by the house's clock; long ago for one that was there before. */
  readonly since: number
  readonly failing: boolean
  /** The tip as it is now, asked for anew when need be: no bet is taken on an old one. Null when the chain can't be reached. */
  fresh(): Promise<BlockHeader | null>
}

/** The card table that the network deals to everybody on the floor. */
export interface SharedTable {
  /** The floor's room; null while none is joined. */
  readonly room: string | null
  /** Whether the table did it. What went wrong is told already; the state after it is heard as any other. */
  ask(request: object): Promise<boolean>
  /**
   * Hears each state that the room tells, in their order, and null when another floor's room begins. One that came as an
   * answer may be older than what was heard before it.
   */
  listen(hear: (state: TableState | null, isAnswer: boolean) => void): void
}
