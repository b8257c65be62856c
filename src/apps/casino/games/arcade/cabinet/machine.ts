// What an arcade machine is, and what it gets from the cabinet that it stands in.
import type { CabinetFace, CabinetLook } from '../../../draw/arcade/cabinet.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings, House, Spot, Stroke } from '../../../game.ts'

/** What a game costs at any machine, in dollars of play chips. */
export const PLAY_DOLLARS = 1
export const PUT_A_CHIP = 'Put a chip in the slot to play.'
/** Time between the chip and the start, for games against the clock. */
export const READY_MS = 1400

/**
 * One object serves all cabinets of a kind. It outlives the visit, so a player who comes back finds the last result.
 */
export interface Machine {
  readonly look: CabinetLook
  /** What a chip buys here. */
  readonly buys: 'a game' | 'a spin'
  /** Whether lights run round the field. */
  readonly isLit?: boolean
  /** Whether a chip is in and its game is not over yet. */
  readonly isBusy: boolean
  enter?(): void
  /** Called when a chip has fallen in. */
  start(): void
  /** Called with every frame, before it is drawn. */
  step(): void
  face(): Omit<CabinetFace, 'saidAt' | 'strip' | 'wantsCoin' | 'lights'>
  draw(pen: Pen, field: Box, now: number): void
  spots?(): readonly Spot[]
  /** Called for each stroke that does not begin on a spot. Returns whether the machine did anything with it. */
  pointer?(stroke: Stroke): boolean
  /** What `leave` would pay now. */
  owed(): Holdings
  leave(): void
}

export interface Cabinet {
  readonly house: House
  /** In milliseconds. The clock stands still while the player is elsewhere. */
  clock(): number
  /** Pays tickets out of the chute. If there are 100 or more, also passes `shout` to `House.shout`. */
  pay(tickets: number, shout: string): void
  /**
   * Celebrates a top prize with a fanfare and a flash of the whole picture. Users who want less motion only get the
   * fanfare.
   */
  flash(): void
}
