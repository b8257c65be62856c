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
  /**
   * What the player gets back if the casino closes now. The device keeps it whenever it changes, so that no stake is lost if the app ends
   * in the middle.
   */
  owed?(): Holdings
  /** What the game's table or board shows to people who walk by. */
  outside?(now: number): Partial<FloorScene>
  /** Why its player may not leave the floor now; null when they may. */
  stay?(): string | null
}

export interface View {
  enter(thing: FloorThing): void
  /** Called with every frame. To wait, note a time and compare it with `now` here. A timer would go on after the player has left. */
  draw(pen: Pen, area: PlayArea, now: number): void
  /** The spots in the picture that was drawn last. If several are under the hand, the first one counts. */
  spots(): readonly Spot[]
  /** Called during strokes that do not begin on a spot, for rolling a ball or pulling a wheel round. */
  pointer?(stroke: Stroke): void
  /** The buttons under the picture, before "Leave". They are read after each frame. */
  buttons?(): readonly Button[]
  /** Called when a block comes while the player is at this view. */
  block?(tip: BlockHeader): void
  /** Dollars laid out but not taken yet: they can't be laid out twice. */
  aside?(): number
  /** Settles what is running and gives back the rest. Afterwards nothing is `owed`, except for what may stay on a table. */
  leave(): void
}

/** A place in the picture that the hand works with: it takes chips, gives them back, or is pressed. */
export interface Spot extends Box {
  /** Puts chips down and returns how many dollars it took. If that is less, it has already told the player why. */
  place?(dollars: number): number
  /** Dollars that lie here. */
  readonly on?: number
  /** Gives back the dollars that lie here, and returns how many that was. */
  take?(): number
  press?(): void
  /** For buttons that are drawn down while they are pressed: see `House.pressed`. */
  readonly id?: string
  /** A button's face, where the hand comes down. Without it, the hand comes down in the middle. */
  readonly cap?: Box
  /** How the hand looks over this place, if it does more than point. */
  readonly pose?: HandPose
}

export interface Button {
  readonly label: string
  press(): void
  /** The main one is the next step of the game, a quiet one takes something back. */
  readonly kind?: 'main' | 'quiet'
  readonly off?: boolean
}

/** What a finger or the mouse does, in the picture's pixels. A mouse can also move without being down. */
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
  /** Tickets of the arcade. */
  readonly tickets?: number
}

/** What the casino does for its games. Dollars have tenths at most. */
export interface House {
  /** Whose chips these are: the wallet's identity address, or "guest". When it changes, all games start again. */
  readonly identity: string
  /** Aborted when the casino closes. Whatever a game has started outside of `draw` has to end then. */
  readonly closed: AbortSignal
  /** The clock that `draw` is told, in milliseconds. */
  now(): number
  /** Pixels of the page for one of the picture. */
  scale(): number

  /** Dollars that the player can still lay out: without what is in the hand or already laid out. */
  available(): number
  /** Takes a stake. If the player has too few chips for it, tells them so and returns false. */
  take(dollars: number): boolean
  /** Pays the player; `dollars` includes the stakes that come back. */
  give(dollars: number): void
  giveTickets(tickets: number): void
  /** Has the network copy the player's chips at once, instead of at the next turn. Call it after a purchase. */
  copy(): void

  /** The only source of chance: a fair whole number from 0 to n - 1. */
  readonly below: Below

  /** One line over the picture, for three seconds. */
  tell(text: string): void
  /** Says something to everybody on the floor, if the player can talk there. */
  shout(text: string): void
  /**
   * Shows a win: its chips fly to the player's. With `where`, such as "roulette", the floor hears of it from $500 on. Leave `where` out
   * if the game tells the floor in its own words.
   */
  won(net: number, where?: string): void
  sound(name: SoundName): void

  readonly hand: Hand
  /** The id of the button that is being pressed, to draw it down. */
  pressed(): string | null

  /** Takes the player back to the floor, as "Leave" does. */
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
  /** Takes one chip from the rack. If it can't, tells the player why. */
  takeChip(value: number): void
  /** Puts all chips back. `silent` is for when the player has not pressed for it. */
  empty(silent?: boolean): void
  /** Lets the hand glide to this point. */
  goTo(x: number, y: number): void
  /** Puts the hand there at once, for example because it follows a mouse or holds a ball. */
  jumpTo(x: number, y: number): void
  /** Makes a short motion. `at` can be a later time, so that the hand gets there first. */
  move(motion: Motion, at?: number): void
  /** Shows this many dollars in chips on their way to a place, and drops them there. */
  carry(dollars: number, x: number, y: number): void
  /** Shows another picture of the hands' sheet instead, such as "ticket". `x` and `y` are its upper left corner. */
  show(picture: string, x: number, y: number, ms?: number): void
}
export type Motion = 'press' | 'wave' | 'shake' | 'bop'

export interface BlockHeader {
  readonly height: number
  readonly hash: string
  /** In unix seconds. */
  readonly time: number | null
}

/** The blocks that decide the races and the lotto draws. */
export interface Chain {
  readonly tip: BlockHeader | null
  /** When a new tip came in, by the house's clock; long ago for one that was there before, or only replaced another. */
  readonly since: number
  readonly failing: boolean
  /** The current tip, read again if need be, because no bet may be taken on an old one. Null if the chain can't be reached. */
  fresh(): Promise<BlockHeader | null>
}

/** The card table that the network deals to everybody on the floor. */
export interface SharedTable {
  /** The floor's room; null while none is joined. */
  readonly room: string | null
  /**
   * Asks the table to do something, and returns whether it did. If something went wrong, the player has already been told. The table's new
   * state comes through `listen`, like any other.
   */
  ask(request: object): Promise<boolean>
  /**
   * Calls `hear` with each state that the room reports, in their order, and with null when the room of another floor begins. A state that
   * came as an answer may be older than the one heard before it.
   */
  listen(hear: (state: TableState | null, isAnswer: boolean) => void): void
}
