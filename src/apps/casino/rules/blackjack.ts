// Blackjack: six decks, the dealer stands on all 17s, a blackjack pays 3 to 2, one split.
import { Failure } from '#common/errors.ts'
import { type Card, dealFrom, shuffledDecks } from './cards.ts'
import type { Below } from './draws.ts'

type BlackjackOutcome = 'bust' | 'blackjack' | 'win' | 'push' | 'lose'
export type BlackjackAction = 'hit' | 'stand' | 'double' | 'split'

export interface BlackjackHand {
  cards: Card[]
  /** Dollars, including what a double added. */
  bet: number
  doubled: boolean
  split: boolean
  /** Whether the player can do nothing more with this hand. */
  done: boolean
  outcome?: BlackjackOutcome
  /** Dollars paid back, stake included. */
  returns?: number
}

/** A table with one player. Every step of the game changes this record in place. */
export interface BlackjackTable {
  shoe: Card[]
  /** The second card is face down while `hidden`. */
  dealer: Card[]
  hands: BlackjackHand[]
  /** The index of the hand that is being played. */
  at: number
  phase: 'betting' | 'playing' | 'over'
  hidden: boolean
}

const SHOE_DECKS = 6
/** A quarter of a shoe. If fewer cards than this are left, the next hand begins with a new shoe. */
const RESHUFFLE_BELOW = 78

export const cardPoints = ({ rank }: Card): number => (rank === 1 ? 11 : Math.min(10, rank))

/** Aces count 11, or 1 where the total would go over 21. `soft` is true if one of the aces counts 11. */
export function handTotal(cards: readonly Card[]): { total: number; soft: boolean } {
  let total = cards.reduce((sum, card) => sum + cardPoints(card), 0)
  let aces = cards.filter(({ rank }) => rank === 1).length
  for (; total > 21 && aces; aces--) total -= 10
  return { total, soft: aces > 0 }
}

export const isTwoCardTwentyOne = (cards: readonly Card[]): boolean =>
  cards.length === 2 && handTotal(cards).total === 21

export const isBlackjack = ({ cards, split }: { readonly cards: readonly Card[]; readonly split: boolean }): boolean =>
  !split && isTwoCardTwentyOne(cards)

function outcomeOf(cards: readonly Card[], dealer: readonly Card[], split: boolean): BlackjackOutcome {
  const own = handTotal(cards).total
  const house = handTotal(dealer).total
  if (own > 21) return 'bust'
  if (isBlackjack({ cards, split })) return isTwoCardTwentyOne(dealer) ? 'push' : 'blackjack'
  if (isTwoCardTwentyOne(dealer)) return 'lose'
  if (house > 21 || own > house) return 'win'
  return own === house ? 'push' : 'lose'
}

const PAYS: Readonly<Record<BlackjackOutcome, number>> = { bust: 0, lose: 0, push: 1, win: 2, blackjack: 2.5 }

/** Dollars back for a hand against the dealer's cards, stake included. */
export const handReturns = (
  cards: readonly Card[],
  bet: number,
  dealer: readonly Card[],
  split: boolean = false,
): number => bet * PAYS[outcomeOf(cards, dealer, split)]

export const newBlackjackTable = (below: Below): BlackjackTable => ({
  shoe: shuffledDecks(SHOE_DECKS, below),
  dealer: [],
  hands: [],
  at: 0,
  phase: 'betting',
  hidden: true,
})

const drawFromShoe = (table: BlackjackTable, below: Below): Card => dealFrom(table.shoe, SHOE_DECKS, below)

const newHand = (cards: Card[], bet: number, split: boolean): BlackjackHand => ({
  cards,
  bet,
  split,
  doubled: false,
  done: false,
})

/** Deals a hand. If the player or the dealer has a blackjack, the hand is settled at once. */
export function dealBlackjack(table: BlackjackTable, bet: number, below: Below): BlackjackTable {
  if (table.phase === 'playing') throw new Failure('invalid', 'A hand is still being played.')
  if (!(bet > 0)) throw new Failure('invalid', 'Put a bet down first.')
  if (table.shoe.length < RESHUFFLE_BELOW) table.shoe = shuffledDecks(SHOE_DECKS, below)
  const hand = newHand([], bet, false)
  Object.assign(table, { dealer: [], hands: [hand], at: 0, phase: 'playing', hidden: true })
  for (const cards of [hand.cards, table.dealer, hand.cards, table.dealer]) cards.push(drawFromShoe(table, below))
  return isBlackjack(hand) || isTwoCardTwentyOne(table.dealer) ? settleBlackjack(table, below) : table
}

export const currentHand = (table: BlackjackTable): BlackjackHand | undefined => table.hands[table.at]

export function blackjackChoices(table: BlackjackTable): Record<BlackjackAction, boolean> {
  const hand = currentHand(table)
  const open = table.phase === 'playing' && hand !== undefined && !hand.done
  const [first, second, third] = hand?.cards ?? []
  const two = open && first !== undefined && second !== undefined && !third
  const pair = two && table.hands.length === 1 && cardPoints(first) === cardPoints(second)
  return { hit: open, stand: open, double: two, split: pair }
}

/** Returns the hand in play. Throws `refusal` if `action` is not allowed now. */
function handFor(table: BlackjackTable, action: BlackjackAction, refusal: string): BlackjackHand {
  const hand = currentHand(table)
  if (!hand || !blackjackChoices(table)[action]) throw new Failure('invalid', refusal)
  return hand
}

/** Adds a card to the hand. With 21 or more, the hand is done. */
function take(table: BlackjackTable, hand: BlackjackHand, below: Below): void {
  hand.cards.push(drawFromShoe(table, below))
  const { total } = handTotal(hand.cards)
  if (total > 21) hand.outcome = 'bust'
  if (total >= 21) hand.done = true
}

export function hitHand(table: BlackjackTable, below: Below): BlackjackTable {
  take(table, handFor(table, 'hit', 'You cannot take a card now.'), below)
  return nextHand(table, below)
}

export function standHand(table: BlackjackTable, below: Below): BlackjackTable {
  handFor(table, 'stand', 'There is nothing to stand on.').done = true
  return nextHand(table, below)
}

/** `more` is how many dollars the player has to add to the stake. */
export function doubleHand(table: BlackjackTable, below: Below): { table: BlackjackTable; more: number } {
  const hand = handFor(table, 'double', 'You can double only on your first two cards.')
  const more = hand.bet
  hand.bet += more
  hand.doubled = true
  take(table, hand, below)
  hand.done = true
  return { table: nextHand(table, below), more }
}

export function splitHand(table: BlackjackTable, below: Below): { table: BlackjackTable; more: number } {
  const hand = handFor(table, 'split', 'Only a pair can be split, and only once.')
  const [first, second] = hand.cards as [Card, Card]
  const hands = [newHand([first], hand.bet, true), newHand([second], hand.bet, true)]
  table.hands = hands
  for (const one of hands) {
    take(table, one, below)
    // Split aces get one card each.
    if (first.rank === 1) one.done = true
  }
  return { table: nextHand(table, below), more: hand.bet }
}

/** Goes on to the first hand that is not done yet. If all hands are done, the dealer plays and the bets are settled. */
function nextHand(table: BlackjackTable, below: Below): BlackjackTable {
  while (currentHand(table)?.done) table.at++
  return currentHand(table) ? table : settleBlackjack(table, below)
}

function settleBlackjack(table: BlackjackTable, below: Below): BlackjackTable {
  const { dealer, hands } = table
  const isOpen = hands.some((hand) => handTotal(hand.cards).total <= 21 && !isBlackjack(hand))
  if (isOpen && !isTwoCardTwentyOne(dealer))
    while (handTotal(dealer).total < 17) dealer.push(drawFromShoe(table, below))
  for (const hand of hands) {
    hand.outcome = outcomeOf(hand.cards, dealer, hand.split)
    hand.returns = hand.bet * PAYS[hand.outcome]
    hand.done = true
  }
  table.hidden = false
  table.phase = 'over'
  return table
}

/** Plays to the end for a player who has left the table: all their hands stand. */
export function standToEnd(table: BlackjackTable, below: Below): BlackjackTable {
  while (table.phase === 'playing') standHand(table, below)
  return table
}

/**
 * Returns how many dollars the player would get back if they left the table now; 0 between hands. Plays the hand to its
 * end on a copy of the table.
 */
export const returnsIfLeft = (table: BlackjackTable, below: Below): number =>
  table.phase === 'playing' ? totalReturns(standToEnd(structuredClone(table), below)) : 0

export const totalReturns = ({ hands }: BlackjackTable): number =>
  hands.reduce((sum, { returns = 0 }) => sum + returns, 0)

export const totalBets = ({ hands }: BlackjackTable): number => hands.reduce((sum, { bet }) => sum + bet, 0)
