/*
 * Checks what the back room pays and says against draws built by hand, so no random source is
 * needed. The first test feeds each draw to `backReturn` and `backResultText` together, so the
 * dollars and the sentence cannot drift apart. The second averages `backReturn` over the possible
 * draws of a game, which gives its exact payback instead of an estimate. The last one pins the
 * text of two boards.
 */
import { expect, test } from 'vitest'
import { BACK_GAMES, type BackDraw, type BackGame, backOutcome, backReturn, warDraw } from './guesses.ts'
import { backOddsLines, backResultText } from './words.ts'

/**
 * War compares ranks alone, so one suit serves for both cards.
 */
const card = (rank: number) => ({ rank, suit: 0 })
const drawn = (game: BackGame, drew: string): BackDraw => ({ game, drew })

const goes: readonly (readonly [BackDraw, string, number, number, string])[] = [
  // For each play: what was drawn, the guess, the bet, the dollars that come back, and what is said.
  [drawn('headstails', 'heads'), 'heads', 1, 1.9, 'Heads. You win $0.90.'],
  [drawn('headstails', 'tails'), 'heads', 5, 0, 'Tails. You said heads.'],
  [drawn('whichhand', 'left'), 'left', 3, 5.7, 'The left hand. You win $2.70.'],
  [drawn('whichhand', 'right'), 'left', 3, 0, 'The right hand. You said the left.'],
  [drawn('fingers', '0'), '0', 5, 25, 'No fingers. You win $20.'],
  [drawn('fingers', '1'), '4', 1, 0, 'One finger. You said four.'],
  [drawn('fingers', '2'), '0', 1, 0, 'Two fingers. You said none.'],
  [drawn('picknumber', '10'), '10', 1, 9, 'It was ten. You win $8.'],
  [drawn('picknumber', '7'), '2', 1, 0, 'It was seven. You said two.'],
  [drawn('rps', 'rock'), 'paper', 5, 9.5, 'Paper covers rock. You win $4.50.'],
  [drawn('rps', 'rock'), 'scissors', 5, 0, 'Rock breaks scissors. The house wins.'],
  [drawn('rps', 'paper'), 'paper', 4, 4, 'Paper and paper. A tie. Your chips are back.'],
  [warDraw(card(1), card(13)), 'card', 5, 10, 'Ace over king. You win $5.'],
  [warDraw(card(9), card(11)), 'card', 5, 0, 'Nine under jack. The house wins.'],
  [warDraw(card(6), card(6)), 'card', 5, 0, "Two sixes. A tie is the house's."],
]
test.each(goes)('%o, guessed %s for $%d: $%d back', (draw, guess, bet, back, said) => {
  expect([backReturn(guess, bet, draw), backResultText(guess, bet, draw)]).toEqual([back, said])
})

test('each game of the back room pays back between 83% and 97% of the bets', () => {
  const ranks = Array.from({ length: 52 }, (_, at) => ({ rank: (at % 13) + 1, suit: Math.floor(at / 13) }))
  // `!==` compares the card objects, so a card never meets itself but still meets the three others
  // of its rank. That gives 52 × 51 = 2652 ordered deals, ties included.
  const war = ranks.flatMap((yours) => ranks.filter((one) => one !== yours).map((dealers) => warDraw(yours, dealers)))
  const backOf = (game: BackGame) => {
    const { places } = BACK_GAMES[game]
    const draws = game === 'war' ? war : places.map((drew) => drawn(game, drew))
    // One fixed guess is enough, because the places of a game pay alike. With rock in rps, the
    // three draws give back 1, 0 and 1.9, and 2.9 / 3 is 0.9667.
    return draws.reduce((sum, draw) => sum + backReturn(places[0] ?? '', 1, draw), 0) / draws.length
  }
  const backs = (Object.keys(BACK_GAMES) as BackGame[]).map((game) => [game, Number(backOf(game).toFixed(4))])
  expect(Object.fromEntries(backs)).toEqual({
    headstails: 0.95,
    whichhand: 0.95,
    fingers: 0.8333,
    picknumber: 0.9,
    rps: 0.9667,
    war: 0.9412,
  })
  // Ties take 52 × 3 = 156 of the deals. Half of the other 2496 are wins: 1248.
  expect(war.filter((draw) => backOutcome('card', draw) === 'win')).toHaveLength((2652 * 8) / 17)
})

test('the boards of the back room show the odds', () => {
  expect([backOddsLines('fingers'), backOddsLines('rps')[0]]).toEqual([
    ['1 chance in 6.', 'Pays 4 to 1.'],
    'A win pays 0.9 to 1.',
  ])
})
