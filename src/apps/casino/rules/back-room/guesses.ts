// The back room: the player makes one guess, and the dealer draws the answer. Except in the game of war, all answers
// are equally likely.
import { type Card, shuffledDecks } from '../cards.ts'
import type { Below } from '../draws.ts'
import { floorToTenth } from '../money.ts'

export type BackGame = 'headstails' | 'whichhand' | 'fingers' | 'picknumber' | 'rps' | 'war'

interface Guesses {
  readonly name: string
  readonly places: readonly string[]
  /** What a win pays for each dollar, on top of the stake. */
  readonly pays: number
}

const count = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => String(from + at))

export const BACK_GAMES: Readonly<Record<BackGame, Guesses>> = {
  headstails: { name: 'Heads or Tails', places: ['heads', 'tails'], pays: 0.9 },
  whichhand: { name: 'Which Hand', places: ['left', 'right'], pays: 0.9 },
  fingers: { name: 'Guess How Many Fingers', places: count(0, 5), pays: 4 },
  picknumber: { name: 'Pick a Number', places: count(1, 10), pays: 8 },
  rps: { name: 'Rock Paper Scissors', places: ['rock', 'paper', 'scissors'], pays: 0.9 },
  war: { name: 'War', places: ['card'], pays: 1 },
}

export const isBackGame = (game: string | undefined): game is BackGame =>
  game !== undefined && Object.hasOwn(BACK_GAMES, game)

export interface BackDraw {
  readonly game: BackGame
  /**
   * The dealer's answer, such as "heads" or "4". In a game of war, who has the higher card: "yours", "dealers" or
   * "tie".
   */
  readonly drew: string
  /** In a game of war: the player's card, then the dealer's. */
  readonly cards?: readonly [Card, Card]
}

const highOf = ({ rank }: Card) => (rank === 1 ? 14 : rank)

/** The draw of a game of war, from its two cards. */
export function warDraw(yours: Card, dealers: Card): BackDraw {
  const lead = highOf(yours) - highOf(dealers)
  return { game: 'war', drew: lead > 0 ? 'yours' : lead < 0 ? 'dealers' : 'tie', cards: [yours, dealers] }
}

export function backDraw(game: BackGame, below: Below): BackDraw {
  if (game === 'war') {
    const deck = shuffledDecks(1, below)
    return warDraw(deck.pop() as Card, deck.pop() as Card)
  }
  const { places } = BACK_GAMES[game]
  return { game, drew: places[below(places.length)] ?? '' }
}

/** What each sign beats. */
const BEATS: Readonly<Record<string, string>> = { rock: 'scissors', scissors: 'paper', paper: 'rock' }

export function backOutcome(guess: string, { game, drew }: BackDraw): 'win' | 'push' | 'lose' {
  if (game === 'war') return drew === 'yours' ? 'win' : 'lose'
  if (game !== 'rps') return guess === drew ? 'win' : 'lose'
  if (guess === drew) return 'push'
  return BEATS[guess] === drew ? 'win' : 'lose'
}

/** Dollars back, stake included: $3 on heads gives $5.70. */
export function backReturn(guess: string, bet: number, draw: BackDraw): number {
  const outcome = backOutcome(guess, draw)
  if (outcome === 'lose') return 0
  return outcome === 'push' ? bet : bet + floorToTenth(bet * BACK_GAMES[draw.game].pays)
}
