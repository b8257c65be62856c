// The common part of both kinds of blackjack table: what the dealer says, and the gestures of the player's drawn hand.
import type { HalfMoon } from '../draw/games/half-moon.ts'
import type { House } from '../game.ts'
import { type BlackjackAction, cardPoints, handTotal, isBlackjack, isTwoCardTwentyOne } from '../rules/blackjack.ts'
import type { Card } from '../rules/cards.ts'
import { formatDollars } from '../rules/money.ts'

/** How long the dealer waits before each card that is turned at the end of a round, in milliseconds. */
export const TURN_MS = 480

/** Returns what follows the word "DEALER" over the dealer's cards, such as "BUSTS WITH 24". */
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

/** Shows the player's choice as a gesture of the drawn hand: a tap for a card, a wave to stand, or more chips. */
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
