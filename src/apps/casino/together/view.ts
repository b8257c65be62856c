// What the network reports about the shared card table. All of it is checked, because one odd card would make every
// later frame fail.
import {
  allOf,
  anything,
  as,
  count,
  either,
  flag,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  type Read,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { personName } from '#games/rooms/people.ts'
import type { Card } from '../rules/cards.ts'

const SEATS = 5
const MOST_CARDS = 30

const none: Shape<null> = (value) => (value === null || value === undefined ? null : MISFIT)
const truth: Shape<boolean> = as(anything, (value) => value === true)
const dollars = as(number, (value) => (value >= 0 ? value : MISFIT))
const card: Shape<Card> = record({ rank: oneOf(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13), suit: oneOf(0, 1, 2, 3) })
const few = <Item>(items: readonly Item[]) => (items.length <= MOST_CARDS ? items : MISFIT)
const cards = as(allOf(card), few)

const Hand = record({
  /** Dollars, including what a double added. */
  bet: dollars,
  cards,
  /** Only once the hand is settled. */
  outcome: maybe(oneOf('bust', 'blackjack', 'win', 'push', 'lose')),
  returns: maybe(dollars),
})

const Seat = record({
  id: text,
  name: personName,
  number: orNull(number),
  /** How many dollars the player has bet, without what a double or a split has added. */
  bet: or(dollars, 0),
  hand: either(Hand, none),
  /** The second hand after a split; null without one. */
  hand2: either(Hand, none),
  /** Whether the second hand is the one in play. */
  on: as(anything, (value) => value === 1),
  turn: truth,
  leaving: truth,
})
export type SharedSeat = Read<typeof Seat>

const Round = record({
  hand: count,
  commit: text,
  /** The seed that the shoe was shuffled with. */
  seed: maybe(text),
  reveal: maybe(text),
  dealer: cards,
  /** One entry for each hand that was played: two for a seat that split. */
  seats: allOf(
    record({
      seat: count,
      id: text,
      bet: dollars,
      cards,
      split: truth,
      second: truth,
      returns: or(number, Number.NaN),
    }),
  ),
})
export type TableRound = Read<typeof Round>

const choice = or(flag, false)

export const SharedView = record({
  room: text,
  hand: count,
  /** The seed's hash. It is announced before the deal, so that the network can't change the seed afterwards. */
  commit: text,
  phase: oneOf('waiting', 'betting', 'playing', 'over'),
  /** A card that is face down is null. */
  dealer: as(allOf(either(card, none)), few),
  seats: as(allOf(either(Seat, none)), (seats) => (seats.length === SEATS ? seats : MISFIT)),
  you: either(
    record({
      seat: as(count, (at) => (at < SEATS ? at : MISFIT)),
      choices: record({ hit: choice, stand: choice, double: choice, split: choice }),
    }),
    none,
  ),
  last: orNull(Round),
  /**
   * When the phase ends (null if it has no fixed end), and what time it is now. Both are in milliseconds, by the
   * table's clock.
   */
  deadline: orNull(number),
  now: number,
})
export type SharedView = Read<typeof SharedView>

/**
 * Returns how many whole seconds are left until the phase ends, or null if it has no fixed end. `elapsed` is how many
 * milliseconds ago the network reported the table.
 */
export const secondsLeft = ({ deadline, now }: SharedView, elapsed: number): number | null =>
  deadline === null ? null : Math.max(0, Math.ceil((deadline - now - elapsed) / 1000))
