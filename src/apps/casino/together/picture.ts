// The shared table as one player sees it, put together for the drawing.
import type { SharedSeatPicture, SharedTablePicture, Tone } from '../draw/games/shared-blackjack.ts'
import { floorPersonLabel } from '../floor/company.ts'
import { handTotal } from '../rules/blackjack.ts'
import { dealerSays } from '../table/dealer.ts'
import type { Verdict } from './check.ts'
import { type SharedSeat, type SharedView, secondsLeft } from './view.ts'

interface Sight {
  readonly view: SharedView | null
  /** How many milliseconds ago the network reported the table. */
  readonly elapsed: number
  /** Once the hand is over: how many of the dealer's cards are face up. */
  readonly shown: number
  /** Dollars in the player's circle. */
  readonly circle: number
  readonly check: { readonly hand: number; readonly verdict: Verdict | null } | null
  /** What the hand has won or lost for the player, once that is known. */
  readonly result: { readonly words: string; readonly net: number } | null
}

/** Whether the hand is over and the dealer has turned all cards. */
export const isRevealed = ({ phase, dealer }: SharedView, shown: number): boolean =>
  phase === 'over' && shown >= dealer.length

export function sharedPicture(sight: Sight): Omit<SharedTablePicture, 'sub' | 'counts'> {
  const { view, shown, circle, check, result } = sight
  if (!view) return { dealer: [], dealerSays: '', status: 'FINDING THE TABLE', isMyTurn: false, seats: [] }
  const { phase, dealer, seats, you } = view
  const isOver = isRevealed(view, shown)
  // Show the verdict only between two hands.
  const verdict = isOver || phase === 'waiting' || phase === 'betting' ? check?.verdict : null
  const dealt = phase === 'over' && !isOver ? dealer.map((card, at) => (at < Math.max(1, shown) ? card : null)) : dealer
  return {
    // Cards that the dealer draws appear only when they are turned.
    dealer: dealt.slice(0, isOver ? dealt.length : Math.max(2, shown)),
    dealerSays: phase === 'playing' || isOver ? dealerSays(dealer, isOver) : '',
    status: statusOf(sight, view, isOver),
    isMyTurn: you !== null && seats[you.seat]?.turn === true,
    ...(verdict && {
      check: [
        verdict === 'fair' ? `HAND ${check?.hand} DEALT FAIR` : `HAND ${check?.hand} DID NOT CHECK OUT`,
        verdict === 'fair',
      ] as const,
    }),
    seats: seats.map((seat, at) => seat && seatPicture(seat, at === you?.seat ? circle : null, isOver)),
    ...(isOver && result && { msg: result.words, won: result.net > 0 }),
  }
}

function statusOf({ elapsed }: Sight, view: SharedView, isOver: boolean): string {
  const { phase, seats, you } = view
  const left = secondsLeft(view, elapsed)
  if (phase === 'waiting') return you ? 'PUT YOUR BET IN YOUR CIRCLE' : 'SIT DOWN TO PLAY'
  if (phase === 'betting') return `BETS CLOSE IN ${left ?? 0}`
  if (phase === 'over') return isOver ? `NEXT HAND IN ${left ?? 0}` : ''
  const at = seats.findIndex((seat) => seat?.turn)
  const seat = seats[at]
  if (!seat) return ''
  return at === you?.seat
    ? `YOUR TURN${left === null ? '' : ` ENDS IN ${left}`}`
    : `${nameOf(seat).toUpperCase()} TO PLAY`
}

const nameOf = ({ name, number }: SharedSeat): string =>
  name || number !== null ? floorPersonLabel({ name, number }) : 'A player'

/** `circle` is how many dollars are in the player's own circle; null for all other seats. */
function seatPicture(seat: SharedSeat, circle: number | null, isOver: boolean): SharedSeatPicture {
  const { bet, on, turn, leaving } = seat
  const hands = [seat.hand, seat.hand2].filter((hand) => hand !== null)
  const inCircle = circle || bet
  return {
    name: nameOf(seat),
    isMe: circle !== null,
    isLeaving: leaving,
    hasTurn: turn,
    hands: hands.map((hand, at) => ({ cards: hand.cards, bet: hand.bet, isPlayed: turn && at === Number(on) })),
    ...(hands.length > 0 && { label: labelOf(hands, isOver) }),
    bet: inCircle,
    isIn: circle !== null && inCircle === bet,
  }
}

type Hands = readonly NonNullable<SharedSeat['hand']>[]

function labelOf(hands: Hands, isOver: boolean): readonly [string, Tone] {
  const totals = hands.map(({ cards }) => handTotal(cards))
  const isBust = totals.every(({ total }) => total > 21)
  const [one] = hands
  if (hands.length < 2) {
    const { total = 0, soft = false } = totals[0] ?? {}
    if (isOver && one?.outcome) {
      const { outcome } = one
      const tone = outcome === 'push' ? 'plain' : outcome === 'win' || outcome === 'blackjack' ? 'good' : 'bad'
      return [outcome.toUpperCase(), tone]
    }
    return isBust ? ['BUST', 'bad'] : [`${soft && total < 21 ? 'S' : ''}${total}`, 'plain']
  }
  if (!isOver) return [totals.map(({ total }) => (total > 21 ? 'X' : total)).join(' '), 'plain']
  const net = hands.reduce((sum, { returns = 0, bet }) => sum + returns - bet, 0)
  if (isBust) return ['BUST', 'bad']
  return net > 0 ? ['WIN', 'good'] : net < 0 ? ['LOSE', 'bad'] : ['PUSH', 'plain']
}
