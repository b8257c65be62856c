// Checks that a finished hand was dealt from the shoe that the network had fixed before the deal, and paid by the
// rules.
import { handReturns } from '../rules/blackjack.ts'
import { type Card, sharedShoe } from '../rules/cards.ts'
import { seedCommit } from '../rules/draws.ts'
import type { TableRound } from './view.ts'

export type Verdict = 'fair' | 'unfair'
type Played = TableRound['seats'][number]

/**
 * `announced` is the seed's hash that this device saw before the deal, if any. Returns null if no seed was revealed,
 * because then nothing can be checked.
 */
export function checkRound(round: TableRound, announced: string | undefined): Verdict | null {
  const seed = round.seed ?? round.reveal ?? ''
  if (!/^[0-9a-f]{64}$/i.test(seed)) return null
  const commit = round.commit.toLowerCase()
  const isBound = seedCommit(seed) === commit && (announced ?? commit).toLowerCase() === commit
  return isBound && isDealtFrom(sharedShoe(seed), round) && isPaid(round) ? 'fair' : 'unfair'
}

const isPaid = ({ seats, dealer }: TableRound): boolean =>
  seats.every(({ cards, bet, split, returns }) => returns === handReturns(cards, bet, dealer, split))

/** Whether these can be the hands of one seat: a single hand, or the two of a split. */
const isSeat = ([first, second, more]: readonly Played[]): boolean =>
  !more && (!second || (first?.split === true && second.split && second.second))

function isDealtFrom(shoe: Card[], { seats, dealer }: TableRound): boolean {
  const isNext = (card: Card | undefined): boolean => {
    const next = shoe.pop()
    return card !== undefined && card.rank === next?.rank && card.suit === next.suit
  }
  const places = [...new Set(seats.map(({ seat }) => seat))].sort((a, b) => a - b)
  const hands = places.map((at) =>
    seats.filter(({ seat }) => seat === at).sort((a, b) => Number(a.second) - Number(b.second)),
  )
  if (!hands.every(isSeat)) return false
  // Everybody gets two cards. After a split, each of the two hands begins with one of them.
  const dealt = [0, 1].flatMap((turn) => [
    ...hands.map(([first, second]) => (turn && second ? second.cards[0] : first?.cards[turn])),
    dealer[turn],
  ])
  const played = hands.flatMap((own) => [
    ...(own.length > 1 ? own.map(({ cards }) => cards[1]) : []),
    ...own.flatMap(({ cards }) => cards.slice(2)),
  ])
  return [...dealt, ...played, ...dealer.slice(2)].every(isNext)
}
