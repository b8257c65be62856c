// What a game of the casino consists of, and what the casino does for it. README.md says how to add one.
import type { TableState } from '#games/rooms/events.ts'
import type { ChainTip } from './chips/chain-tip.ts'
import type { Box, Pen } from './draw/base/pen.ts'
import type { FloorScene } from './draw/floors/scene.ts'
import type { PlayArea } from './draw/games/view.ts'
import type { HandPose } from './draw/people/hand.ts'
import type { FloorThing } from './floor/records.ts'
import type { Below } from './rules/draws.ts'
import type { SoundName } from './sound/effects.ts'

/**
 * Makes a game. Called when the casino opens, and again whenever another identity plays. The game's views share its
 * state.
 */
export type Game = (house: House) => {
  /** The game's views, by the `use.game` of the things that open them. */
  readonly views: Readonly<Record<string, View>>
  /**
   * What the player gets back if the casino closes now. Saved on the device, so that no stake is lost if the app ends
   * in the middle.
   */
  owed?(): Holdings
  /** What the game's table or board shows on the floor, while the player walks about. */
  outside?(now: number): Partial<FloorScene>
  /** Why the player may not leave the floor now; null if they may. */
  stay?(): string | null
}

export interface View {
  enter(thing: FloorThing): void
  /**
   * Called with every frame. To wait, note a time and compare it with `now` here. A timer would go on after the player
   * has left.
   */
  draw(pen: Pen, area: PlayArea, now: number): void
  /** The spots in the newest picture. If several are under the hand, the first one counts. */
  spots(): readonly Spot[]
  /**
   * Called for what the mouse or a finger does, except for strokes that begin on a spot. Lets the player roll a ball or
   * pull a wheel round.
   */
  pointer?(stroke: Stroke): void
  /** The buttons under the picture, before "Leave". They are read after each frame. */
  buttons?(): readonly Button[]
  /** Called when a block comes while the player is at this view. */
  block?(tip: BlockHeader): void
  /** Dollars that the player has laid out, but the table has not taken yet. They can't be laid out a second time. */
  aside?(): number
  /**
   * Ends what is still running, pays it, and gives back the other stakes. After that, `owed` is only what may stay on a
   * table.
   */
  leave(): void
}

/** A place in the picture that takes chips, gives them back, or can be pressed. */
export interface Spot extends Box {
  /** Lays dollars here, and returns how many of them the place took. The rest stays in the hand. */
  place?(dollars: number): number
  /** Dollars that lie here. */
  readonly on?: number
  /** Picks up the dollars that lie here, as far as the game allows, and returns how many those are. */
  take?(): number
  press?(): void
  /**
   * Names the place. When a button is pressed, `House.pressed` returns its id for a moment, so that the game can draw
   * the button pushed in.
   */
  readonly id?: string
  /**
   * After a tap with a finger, the hand glides to the middle of this part of a button. Without it, to the button's
   * middle.
   */
  readonly cap?: Box
  /** How the hand looks over this place, if it does more than point. */
  readonly pose?: HandPose
}

export interface Button {
  readonly label: string
  press(): void
  /** The main button is the game's next step. A quiet button takes something back. */
  readonly kind?: 'main' | 'quiet'
  readonly off?: boolean
}

/** What a finger or the mouse does, in the picture's pixels. A mouse can also move without being down. */
export interface Stroke {
  /** "cancel" if the system took the touch away, for example for a call. Its place means nothing then. */
  readonly kind: 'down' | 'move' | 'up' | 'cancel'
  readonly x: number
  readonly y: number
  /** The time of the movement, by the same clock as `draw`. */
  readonly at: number
  readonly touch: boolean
}

export interface Holdings {
  /** Play chips, in dollars with tenths. */
  readonly dollars: number
  /** Tickets of the arcade. */
  readonly tickets?: number
}

/** What the casino does for its games. Amounts in dollars have at most one decimal place. */
export interface House {
  /** Who plays: the wallet's identity address, or "guest". When that changes, all games start again. */
  readonly identity: string
  /**
   * Aborted when the casino closes, or when another identity plays. Whatever a game has started outside of `draw` has
   * to end then.
   */
  readonly closed: AbortSignal
  /** The time in milliseconds, by the same clock as the `now` that `draw` gets. */
  now(): number
  /** How many of the page's pixels one pixel of the picture is wide. */
  scale(): number

  /** Dollars that the player can still lay out: their chips, without those in the hand and those already laid out. */
  available(): number
  /** Takes a stake. If the player has too few chips for it, tells them so and returns false. */
  take(dollars: number): boolean
  /** Pays the player; `dollars` includes the stakes that come back. */
  give(dollars: number): void
  giveTickets(tickets: number): void
  /**
   * Copies the player's chips to the network at once, instead of within the next minutes. Call this after a purchase.
   */
  copy(): void

  /**
   * Draws a whole number from 0 to n - 1, all equally likely. Use this for every random decision that the game makes
   * itself.
   */
  readonly below: Below

  /** Shows the player a line over the picture for about three seconds. */
  tell(text: string): void
  /** Says something to everybody on the floor, if the player can talk there. */
  shout(text: string): void
  /**
   * Shows the chips of a win flying to the player's own chips. If `where` is given, such as "roulette", the floor is
   * told of wins from $500 on. Leave `where` out if the game tells the floor in its own words.
   */
  won(net: number, where?: string): void
  sound(name: SoundName): void

  readonly hand: Hand
  /** The id of the button that has just been pressed, so that the game can draw it pushed in; null if there is none. */
  pressed(): string | null

  /** Takes the player back to the floor, as "Leave" does. */
  leave(): void
  readonly chain: ChainTip
  readonly table: SharedTable
}

/** The drawn hand that replaces the pointer. Chips in the hand are not spent yet. */
export interface Hand {
  pose: HandPose
  readonly held: readonly number[]
  /** Whether the mouse points at this place. */
  isOver(place: Box): boolean
  /** Takes one chip from the rack, or tells the player why that can't be done. */
  takeChip(value: number): void
  /**
   * Puts the chips in the hand back into the rack. `silent` leaves out the sound, for when the player did not ask for
   * this.
   */
  empty(silent?: boolean): void
  /** Lets the hand glide to this point. */
  goTo(x: number, y: number): void
  /** Puts the hand at this point at once, for example because it holds a ball. */
  jumpTo(x: number, y: number): void
  /** Makes a short motion. Pass a later time as `at` if the hand has to get somewhere first. */
  move(motion: Motion, at?: number): void
  /** Moves the hand to this point, and shows it carrying this many dollars in chips. */
  carry(dollars: number, x: number, y: number): void
  /**
   * Shows another picture in place of the hand for a moment, such as "ticket". `x` and `y` are the picture's upper left
   * corner.
   */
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
  /**
   * When the newest block arrived, by the house's clock. This is a time long ago if it was the first block that was
   * read, or if it replaced another one at the same height.
   */
  readonly since: number
  readonly failing: boolean
  /**
   * Returns the newest block, so that a bet can be taken on the next one. Reads the chain again if the last reading is
   * more than a few seconds old. Null if that fails.
   */
  fresh(): Promise<BlockHeader | null>
}

/** The card table that everybody on the floor can share. The network deals its cards. */
export interface SharedTable {
  /** The name of the floor's room; null while the player is in none. */
  readonly room: string | null
  /**
   * Sends the table a request, and returns whether it was accepted. If it was refused, the player has been told why.
   * Also returns false if the player has gone to another floor in the meantime. The table's new state comes through
   * `listen`.
   */
  ask(request: object): Promise<boolean>
  /**
   * Calls `hear` with each state of the table that the room sends, and with null each time the player joins a room.
   * `isAnswer` is true for the answer to a request. Such a state may be older than the one heard before it.
   */
  listen(hear: (state: TableState | null, isAnswer: boolean) => void): void
}
