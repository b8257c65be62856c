// Playing cards, and the decks and shoes that they are dealt from. The next card is always the last of the list.
import { type Below, seededBelow, shuffle } from './draws.ts'

export interface Card {
  /** 1 is the ace, 11 to 13 jack, queen and king. */
  readonly rank: number
  /** Spades, hearts, diamonds, clubs: 0 to 3. */
  readonly suit: number
}

/** Whole decks, shuffled together. */
export function shuffledDecks(decks: number, below: Below): Card[] {
  const cards = Array.from({ length: 52 * decks }, (_, at) => ({ rank: (at % 13) + 1, suit: Math.floor(at / 13) % 4 }))
  return shuffle(cards, below)
}

/** Deals the next card. If the list has run out, fills it first with `decks` new decks. */
export function dealFrom(cards: Card[], decks: number, below: Below): Card {
  if (!cards.length) cards.push(...shuffledDecks(decks, below))
  return cards.pop() as Card
}

const SHARED_SHOE_DECKS = 6

/** The shoe of a hand at the shared table, made from the seed that the network reveals after the hand. */
export const sharedShoe = (seed: string): Card[] => shuffledDecks(SHARED_SHOE_DECKS, seededBelow(seed))
