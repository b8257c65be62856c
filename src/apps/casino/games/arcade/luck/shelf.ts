// Coin Tide's shelf: five lanes of six discs. The device keeps a shelf for each player.
import { keyOf, readKeptJson, writeKeptJson } from '../../../chips/kept.ts'
import type { Disc } from '../../../draw/arcade/fields/tide-field.ts'
import type { Below } from '../../../rules/draws.ts'

/** The lanes of the shelf. The first disc of each lane is the one at the front edge, which falls next. */
type Shelf = readonly (readonly Disc[])[]

export const DISC_TICKETS: Readonly<Record<Disc, number>> = { coin: 25, gold: 150, vyk: 500 }
/** Out of this many discs that come down a chute, `GOLD_DISCS` are gold tokens and `VYK_DISCS` are the vyk's. */
export const DISCS = 200
export const GOLD_DISCS = 5
export const VYK_DISCS = 1
/** One out of this many discs that fall from the front edge slips down the side, and pays nothing. */
export const SLIPS = 6

const LANES = 5
const DEPTH = 6

export const freshShelf = (): Shelf => Array.from({ length: LANES }, () => Array<Disc>(DEPTH).fill('coin'))

const isDisc = (value: unknown): value is Disc => typeof value === 'string' && Object.hasOwn(DISC_TICKETS, value)
const isLane = (value: unknown): value is readonly Disc[] =>
  Array.isArray(value) && value.length === DEPTH && value.every(isDisc)

/** Returns a new shelf if none is kept, or if the kept one is damaged. */
export function loadShelf(identity: string): Shelf {
  const kept = readKeptJson(keyOf('arcade.tide', identity))
  return Array.isArray(kept) && kept.length === LANES && kept.every(isLane) ? kept : freshShelf()
}

export const saveShelf = (identity: string, shelf: Shelf): void => writeKeptJson(keyOf('arcade.tide', identity), shelf)

export interface Push {
  readonly lane: number
  readonly came: Disc
  readonly fell: Disc
  /** Whether the disc fell into the tray, not down the side. */
  readonly inTray: boolean
  readonly tickets: number
  /** The shelf after the push. */
  readonly shelf: Shelf
}

/** Drops a disc down the lane's chute. The disc at the front edge of the lane falls. */
export function pushLane(shelf: Shelf, lane: number, below: Below): Push {
  const drawn = below(DISCS)
  const came = drawn < VYK_DISCS ? 'vyk' : drawn < VYK_DISCS + GOLD_DISCS ? 'gold' : 'coin'
  const [fell = 'coin', ...rest] = shelf[lane] ?? []
  const inTray = below(SLIPS) !== 0
  const pushed = shelf.map((discs, at) => (at === lane ? ([...rest, came] as const) : discs))
  return { lane, came, fell, inTray, tickets: inTray ? DISC_TICKETS[fell] : 0, shelf: pushed }
}
