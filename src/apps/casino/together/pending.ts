// Keeps the player's hand at the shared table on the device until the network reports the hand's end, because the app
// may close before that.
import { now } from '#common/clock.ts'
import { listOf, number, or, readAs, record, type Shape, text } from '#common/shape.ts'
import { keyOf, readKeptJson, writeKeptJson } from '../chips/kept.ts'

const Pending = record({
  room: text,
  /** The hash of the hand's seed. It identifies the hand, because no other hand has the same. */
  commit: text,
  hand: or(number, 0),
  /** The player's id at the table. */
  seat: text,
  /** The whole stake of the hand in dollars, including what a double or a split has added. */
  want: number,
  /**
   * How many dollars were taken from the player's chips. If the player had too few chips, this is less than the whole
   * stake.
   */
  taken: number,
  /** When this device saw the hand dealt. */
  at: or(number, 0),
})
export type PendingHand = ReturnType<typeof newPending>

/** How earlier versions kept a hand, before there were `want` and `taken`. */
const Earlier = record({ room: text, commit: text, hand: or(number, 0), seat: text, base: number, at: or(number, 0) })

const pending: Shape<PendingHand> = (value) => {
  const read = Pending(value)
  if (typeof read === 'object') return read
  const old = Earlier(value)
  if (typeof old !== 'object') return old
  const { base, ...rest } = old
  const { doubled, half, short } = Object(value)
  const want = doubled ? 2 * base : base
  return { ...rest, want, taken: short ? 0 : doubled && half ? base : want }
}

const KEPT_SETTLED = 20
const Kept = record({ mine: or(pending, null), done: listOf(text) })

interface KeptHands {
  readonly mine: PendingHand | null
  /** Commits of hands that were settled, the newest first. */
  readonly done: readonly string[]
}

export const keptHands = (identity: string): KeptHands =>
  readAs(Kept, readKeptJson(keyOf('together', identity))) ?? { mine: null, done: [] }

const keep = (identity: string, hands: KeptHands): void => writeKeptJson(keyOf('together', identity), hands)

export const newPending = (hand: {
  room: string
  commit: string
  hand: number
  seat: string
  want: number
  taken: number
}) => ({ ...hand, at: now() })

/** Saves the player's hand, or forgets it if given null. Call this and take the stake inside one `OpenHouse.keep`. */
export const keepPending = (identity: string, mine: PendingHand | null): void =>
  keep(identity, { ...keptHands(identity), mine })

/** Notes that a hand is over, so that it is not paid twice. */
export function markSettled(identity: string, { commit }: PendingHand): void {
  const done = [commit, ...keptHands(identity).done.filter((one) => one !== commit)].slice(0, KEPT_SETTLED)
  keep(identity, { mine: null, done })
}
