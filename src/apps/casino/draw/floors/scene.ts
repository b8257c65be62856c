// What a floor's picture is drawn from. The hall puts this together for every frame.

import type { CasinoFloor, FloorThing } from '../../floor/records.ts'
import type { Facing } from '../people/men.ts'

export interface FloorPerson {
  readonly id: string
  readonly look: number
  readonly x: number
  readonly y: number
  readonly facing: Facing
  /** 0 while the person stands, 1 and 2 in turn while they walk. */
  readonly step: number
  readonly frame: number
  readonly seated: boolean
  /** The person's name in capitals. The player has none. */
  readonly label?: string
}

export interface FloorScene {
  readonly floor: CasinoFloor
  readonly background: HTMLCanvasElement
  /** The size of the canvas, and which pixel of the floor is at its upper left corner. */
  readonly w: number
  readonly h: number
  readonly cx: number
  readonly cy: number
  /** How many rows of pixels the strip at the top of the screen takes, with a small gap below it. */
  readonly top?: number
  readonly now: number
  readonly people: readonly FloorPerson[]
  readonly said?: readonly { readonly id: string; readonly text: string }[]
  readonly goal?: readonly [x: number, y: number]
  readonly atHand?: FloorThing
  readonly doorsOpen: number
  readonly fade: number
  readonly wheelAngle?: number
  readonly ticketWheelAngle?: number
  /** When the player last struck the piano. */
  readonly pianoAt?: number
  /** Whether the chain can't be reached. */
  readonly chainFails?: boolean
  /** The horses of the race that takes bets now. */
  readonly race?: readonly { readonly name: string; readonly odds: string; readonly silks: string }[]
  /** How far each horse has run; 1 is the finishing line. Missing while no race is running: the horses then parade. */
  readonly track?: readonly number[]
  readonly lottoBalls?: readonly number[]
}
