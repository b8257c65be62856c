// What an arcade machine is, and what the cabinet that it stands in lends it.
import type { CabinetFace, CabinetLook } from '../../../draw/arcade/cabinet.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings, House, Spot, Stroke } from '../../../game.ts'

/** Dollars in play chips, for a game at any machine. */
export const PLAY_DOLLARS = 1
export const PUT_A_CHIP = 'Put a chip in the slot to play.'
/** From the chip to the start of a game against the clock. */
export const READY_MS = 1400

/** One for all cabinets of its kind: who comes back finds the last result. */
export interface Machine {
  readonly look: CabinetLook
  /** What a chip buys here. */
  readonly buys: 'a game' | 'a spin'
  /** Lights run round the field. */
  readonly isLit?: boolean
  /** A chip is in and not played out. */
  readonly isBusy: boolean
  enter?(): void
  /** A chip fell in. */
  start(): void
  /** With every frame, before it is drawn. */
  step(): void
  face(): Omit<CabinetFace, 'saidAt' | 'strip' | 'wantsCoin' | 'lights'>
  draw(pen: Pen, field: Box, now: number): void
  spots?(): readonly Spot[]
  /** A stroke on its field; answers whether it meant something. */
  pointer?(stroke: Stroke): boolean
  /** What `leave` would pay now. */
  owed(): Holdings
  leave(): void
}

export interface Cabinet {
  readonly house: House
  /** Milliseconds of play: it stands still while nobody looks. */
  clock(): number
  /** Tickets come out of the chute; from a hundred on the floor hears of it. */
  pay(tickets: number, shout: string): void
  /** For a top prize the whole picture flashes. */
  flash(): void
}
