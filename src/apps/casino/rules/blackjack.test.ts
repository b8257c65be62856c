/*
 * Plays blackjack hands from start to end, first with stacked shoes and then with seeded random
 * ones. `dealt` puts chosen ranks on top of a shoe, and `STEPS` turns the name of an action into
 * the call that changes the table, so a test row can be a list of ranks and actions. The random
 * test uses the same steps and checks rules that hold whatever the cards are.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import {
  type BlackjackAction,
  type BlackjackTable,
  blackjackChoices,
  dealBlackjack,
  doubleHand,
  handReturns,
  handTotal,
  hitHand,
  newBlackjackTable,
  returnsIfLeft,
  splitHand,
  standHand,
  totalBets,
  totalReturns,
} from './blackjack.ts'

/**
 * Stands in for the random source where the order of the cards is set by hand or does not matter.
 */
const none = () => 0
const cardsOf = (ranks: readonly number[]) => ranks.map((rank, at) => ({ rank, suit: at % 4 }))

/**
 * Starts a hand with cards of these ranks. The order is player, dealer, player, dealer, and then the cards that are
 * drawn later.
 */
function dealt(...ranks: readonly number[]): BlackjackTable {
  const table = newBlackjackTable(none)
  // Cards are dealt from the end of the list, hence the reversal. The 100 tens below keep the shoe
  // above the 78 cards at which `dealBlackjack` would replace it and lose the chosen order.
  table.shoe = [...cardsOf(Array(100).fill(10)), ...cardsOf(ranks).reverse()]
  return dealBlackjack(table, 10, none)
}

/**
 * A function, because inside `while (table.phase === 'playing')` TypeScript narrows `phase` and
 * would reject a direct comparison with 'over'.
 */
const isOver = ({ phase }: BlackjackTable) => phase === 'over'

/**
 * The results differ in shape and are ignored, since the steps change the table in place.
 */
const STEPS: Readonly<Record<BlackjackAction, (table: BlackjackTable) => unknown>> = {
  hit: (table) => hitHand(table, none),
  stand: (table) => standHand(table, none),
  double: (table) => doubleHand(table, none),
  split: (table) => splitHand(table, none),
}

test.each<[string, number[], BlackjackAction[], [outcomes: string, bets: number, returns: number]]>([
  ['a blackjack pays 3 to 2 at once', [1, 10, 13, 7], [], ['blackjack', 10, 25]],
  ['two blackjacks push', [1, 1, 13, 10], [], ['push', 10, 10]],
  ["the dealer's blackjack ends the hand before anybody doubles", [10, 1, 10, 13], [], ['lose', 10, 0]],
  ['the dealer stands on a soft 17', [10, 1, 8, 6], ['stand'], ['win', 10, 20]],
  ['a player who goes over 21 loses, whatever the dealer has', [10, 6, 6, 10, 10], ['hit'], ['bust', 10, 0]],
  ['a hand of 21 ends by itself', [10, 10, 5, 10, 6], ['hit'], ['win', 10, 20]],
  ['a doubled hand gets one card', [5, 10, 6, 7, 10], ['double'], ['win', 20, 40]],
  [
    'a king and a ten can be split, and 21 after that is not a blackjack',
    [13, 10, 10, 10, 1, 9],
    ['split', 'stand'],
    ['win lose', 20, 20],
  ],
  ['split aces get one card each', [1, 10, 1, 10, 9, 5], ['split'], ['push lose', 20, 10]],
  ['a split hand doubles', [8, 10, 8, 7, 3, 10, 10], ['split', 'double', 'stand'], ['win win', 30, 60]],
])('%s', (_, ranks, actions, result) => {
  const table = dealt(...ranks)
  for (const action of actions) STEPS[action](table)
  expect(table.phase).toBe('over')
  expect([table.hands.map(({ outcome }) => outcome).join(' '), totalBets(table), totalReturns(table)]).toEqual(result)
})

test('a hand can be split only once, and no new hand can be dealt before it is over', () => {
  // After the split both hands are again a pair of eights, so the refusal comes from the rule of
  // one split and not from the cards.
  const table = dealt(8, 10, 8, 7, 8, 8)
  splitHand(table, none)
  expect(blackjackChoices(table)).toEqual({ hit: true, stand: true, double: true, split: false })
  expect(() => splitHand(table, none)).toThrow('Only a pair can be split, and only once.')
  expect(() => dealBlackjack(table, 5, none)).toThrow('A hand is still being played.')
})

test('a shoe with fewer than 78 cards is replaced before the next hand', () => {
  // 78 cards are just enough: four are dealt and 74 stay. With 77, a new shoe of 312 leaves 308.
  for (const [left, after] of [
    [78, 74],
    [77, 308],
  ] as const) {
    const table = newBlackjackTable(none)
    table.shoe = cardsOf(Array(left).fill(9))
    expect(dealBlackjack(table, 5, none).shoe).toHaveLength(after)
  }
})

test('every hand that is played at random ends, and leaving it pays the same as standing', () => {
  fc.assert(
    fc.property(fc.integer(), (seed) => {
      const draw = mulberry32(seed)
      const below = (n: number) => Math.floor(draw() * n)
      const table = dealBlackjack(newBlackjackTable(below), 10, below)
      while (table.phase === 'playing') {
        // Must be read before the step. It plays on a copy with the same shoe, so the dealer draws
        // the same cards there as in the real game.
        const left = returnsIfLeft(table, below)
        const open = (Object.keys(STEPS) as BlackjackAction[]).filter((action) => blackjackChoices(table)[action])
        const action = open[below(open.length)] ?? 'stand'
        STEPS[action](table)
        // After a split, standing on the first hand may leave the second in play, so the amounts
        // are compared only once the table is over.
        if (action === 'stand' && isOver(table)) expect(totalReturns(table)).toBe(left)
      }
      // Hands that the network deals are paid by the same rule.
      for (const { cards, bet, split, returns } of table.hands) {
        expect(handReturns(cards, bet, table.dealer, split)).toBe(returns)
        // A hand over 21 must return 0, even if the dealer goes over too.
        expect(handTotal(cards).total > 21 && returns).toBeFalsy()
      }
    }),
  )
})
