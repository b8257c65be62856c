/*
 * Checks video poker and the slot pay table. Hand ranks are counted over a whole family of hands,
 * built card by card from a plain deck, while the poker round is dealt with a draw that gives 0
 * each time, so its cards are fixed. The slot cases need no draws, because they hand a finished
 * line straight to the pay table.
 */
import { expect, test } from 'vitest'
import type { Card } from './cards.ts'
import { type SlotSymbol, slotLinePays } from './slots.ts'
import {
  completePokerRound,
  dealPokerRound,
  POKER_PAY_ROWS,
  pokerHandRank,
  pokerPay,
  pokerReturnsIfLeft,
  toggleHeld,
} from './video-poker.ts'

const deck = Array.from({ length: 52 }, (_, at): Card => ({ rank: (at % 13) + 1, suit: Math.floor(at / 13) }))

test('video poker finds each kind of hand as often as it occurs with the ace of spades', () => {
  const counts: Record<string, number> = {}
  // Adds cards only from later places in the deck, so each hand is counted once and not again in
  // another order.
  const pick = (hand: readonly Card[], from: number) => {
    if (hand.length === 5) {
      const key = pokerHandRank(hand)
      counts[key] = (counts[key] ?? 0) + 1
    } else for (const [at, card] of deck.entries()) if (at >= from) pick([...hand, card], at + 1)
  }
  // The ace of spades is fixed and four of the other 51 cards join it, which makes 249,900 hands,
  // the sum of the counts below.
  pick(deck.slice(0, 1), 1)
  expect(counts).toEqual({
    royal: 1,
    'straight-flush': 1,
    four: 60,
    'full-house': 360,
    flush: 493,
    straight: 510,
    three: 5280,
    'two-pair': 11_880,
    jacks: 58_080,
    nothing: 173_235,
  })
})

test('a royal flush on five credits pays 4,000; a pair counts from jacks on', () => {
  expect(POKER_PAY_ROWS[0]?.pays).toEqual([250, 500, 750, 1000, 4000])
  const pair = (rank: number) =>
    pokerHandRank([rank, rank, 2, 4, 6].map((one, suit) => ({ rank: one, suit: suit % 4 })))
  // Rank 1 is the ace, so it passes as a high pair although its number is below 10.
  expect([1, 10, 11].map(pair)).toEqual(['jacks', 'nothing', 'jacks'])
  expect(pokerPay('four', 5)).toBe(125)
})

test('video poker replaces only the cards that are not held, from the same deck', () => {
  const round = dealPokerRound(5, () => 0)
  const [first, second] = round.cards
  // New cards come from the end of the deck, last one first. slice makes a copy, so reverse leaves
  // the round's own deck alone.
  const next = round.deck.slice(-4).reverse()
  toggleHeld(round, 0)
  // There is no card at place 9, and the result below shows that this call changes nothing.
  toggleHeld(round, 9)
  // Read before the round is completed, because afterwards the same call gives 0.
  const left = pokerReturnsIfLeft(round)
  expect(completePokerRound(round).cards).toEqual([first, ...next])
  expect(next).not.toContain(second)
  expect([round.pays, pokerReturnsIfLeft(round)]).toEqual([left, 0])
  expect(() => completePokerRound(round)).toThrow('Deal a hand first.')
  expect(() => dealPokerRound(6, () => 0)).toThrow('Bet one to five credits.')
})

// Three bars also fit the row for mixed bars, but the earlier row pays 20 instead of 5. Three
// cherries miss the row for two, which wants exactly two. Three coins on the top line pay 4000,
// more than three times the 800 for one coin.
test.each<[SlotSymbol[], number, number]>([
  [['vyk', 'vyk', 'vyk'], 3, 4000],
  [['bar', 'triple', 'bar'], 1, 5],
  [['bar', 'bar', 'bar'], 1, 20],
  [['cherry', 'blank', 'cherry'], 1, 4],
  [['cherry', 'cherry', 'cherry'], 1, 15],
  [['blank', 'seven', 'seven'], 3, 0],
])('%s with %i coins wins %i', (line, coins, pays) => expect(slotLinePays(line, coins).pays).toBe(pays))
