// The common part of both kinds of blackjack table: how the dealer turns cards and speaks, and how the player's hand moves.
import type { HalfMoon } from '../draw/games/half-moon.ts'
import type { House } from '../game.ts'
import { type BlackjackAction, cardPoints, handTotal, isBlackjack, isTwoCardTwentyOne } from '../rules/blackjack.ts'
import type { Card } from '../rules/cards.ts'
import { formatDollars } from '../rules/money.ts'

/** How long the dealer waits before turning each further card after a hand. */
export const TURN_MS = 480

/** Returns the text over the dealer's cards, such as "BUSTS WITH 24". */
export function dealerSays(dealer: readonly (Card | null)[], isOver: boolean): string {
  const cards = dealer.filter((card) => card !== null)
  const [first] = cards
  if (!isOver) return first ? `SHOWS ${cardPoints(first)}` : ''
  const { total } = handTotal(cards)
  if (total > 21) return `BUSTS WITH ${total}`
  return isTwoCardTwentyOne(cards) ? 'HAS BLACKJACK' : `HAS ${total}`
}

/** What the player is told about a hand. `net` is what it won or lost. */
export function handResult(
  hands: readonly { readonly cards: readonly Card[]; readonly split: boolean }[],
  net: number,
): string {
  const [first, second] = hands
  if (net > 0) return first && !second && isBlackjack(first) ? 'BLACKJACK!' : `YOU WIN ${formatDollars(net)}`
  if (net === 0) return 'PUSH'
  return hands.every(({ cards }) => handTotal(cards).total > 21) ? 'BUST' : 'DEALER WINS'
}

/** Moves the hand as players do at a table: a tap beside the cards, a wave over them, or more chips. */
export function showDealer(
  { hand, now }: House,
  { cx, cy }: Pick<HalfMoon['circle'], 'cx' | 'cy'>,
  action: BlackjackAction,
  stake: number,
): void {
  if (action === 'hit') {
    hand.goTo(cx + 30, cy - 18)
    hand.move('press', now() + 170)
  } else if (action === 'stand') {
    hand.goTo(cx + 6, cy - 26)
    hand.move('wave', now() + 60)
  } else hand.carry(stake, cx + 10, cy + 2)
}
