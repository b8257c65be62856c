// What the back room's dealers and boards say.

import { capitalised } from '#common/texts/short-text.ts'
import { formatDollars, roundTenth } from '../money.ts'
import { BACK_GAMES, type BackDraw, type BackGame, backOutcome, backReturn } from './guesses.ts'

const NUMBERS = ['zero', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'] as const
/**
 * `rankWord` looks here before `NUMBERS`; without the entry for 1, an ace would be called "one".
 */
const RANKS: Readonly<Record<number, string>> = { 1: 'ace', 11: 'jack', 12: 'queen', 13: 'king' }

/**
 * Text that is not a number from 0 to 10 comes back unchanged.
 */
const numberWord = (text: string) => NUMBERS[Number(text)] ?? text
const rankWord = (rank: number) => RANKS[rank] ?? NUMBERS[rank] ?? ''
const ranksWord = (rank: number) => (rank === 6 ? 'sixes' : `${rankWord(rank)}s`)

/** The sign that wins, and what it does. */
const SIGNS: Readonly<Record<string, string>> = {
  rock: 'Rock breaks scissors',
  paper: 'Paper covers rock',
  scissors: 'Scissors cut paper',
}

function fingers(drew: string): string {
  if (drew === '0') return 'No fingers'
  return drew === '1' ? 'One finger' : `${capitalised(numberWord(drew))} fingers`
}

/** The odds on the board over the table. */
export function backOddsLines(game: BackGame): readonly string[] {
  const { pays, places } = BACK_GAMES[game]
  if (game === 'war') return [`High card pays ${pays} to 1.`, 'Aces high.', "A tie is the house's."]
  if (game === 'rps') return [`A win pays ${pays} to 1.`, 'A tie gives your chips back.']
  // The chance follows from the number of places because the answers are equally likely: six
  // finger counts give "1 chance in 6."
  return [`1 chance in ${places.length}.`, `Pays ${pays} to 1.`]
}

/** What was drawn, and what a player who lost is told. */
const LINES: Readonly<Record<BackGame, (draw: BackDraw, guess: string, won: boolean) => readonly [string, string]>> = {
  headstails: ({ drew }, guess) => [capitalised(drew), `You said ${guess}.`],
  whichhand: ({ drew }, guess) => [`The ${drew} hand`, `You said the ${guess}.`],
  fingers: ({ drew }, guess) => [fingers(drew), `You said ${guess === '0' ? 'none' : numberWord(guess)}.`],
  picknumber: ({ drew }, guess) => [`It was ${numberWord(drew)}`, `You said ${numberWord(guess)}.`],
  // Names the winning sign, which is the guess after a win and the dealer's sign after a loss.
  // Scissors against rock gives "Rock breaks scissors". A push never gets here, so `drew` did win
  // if the guess did not.
  rps: ({ drew }, guess, won) => [SIGNS[won ? guess : drew] ?? '', 'The house wins.'],
  war: ({ cards }, _, won) => [
    `${capitalised(rankWord(cards?.[0].rank ?? 0))} ${won ? 'over' : 'under'} ${rankWord(cards?.[1].rank ?? 0)}`,
    'The house wins.',
  ],
}

/** "Tails. You said heads.", "Paper covers rock. You win $4.50." */
export function backResultText(guess: string, bet: number, draw: BackDraw): string {
  const outcome = backOutcome(guess, draw)
  if (outcome === 'push') return `${capitalised(guess)} and ${draw.drew}. A tie. Your chips are back.`
  // A tie at war counts as a loss in `backOutcome`, so it has to be caught before `LINES`, which
  // would say "Six under six".
  if (draw.drew === 'tie') return `Two ${ranksWord(draw.cards?.[0].rank ?? 0)}. A tie is the house's.`
  const [drawn, lost] = LINES[draw.game](draw, guess, outcome === 'win')
  // The return includes the stake, so the stake comes off first. Rounding clears what binary
  // fractions leave behind: 1.9 - 1 is slightly less than 0.9.
  const net = roundTenth(backReturn(guess, bet, draw) - bet)
  return `${drawn}. ${outcome === 'win' ? `You win ${formatDollars(net)}.` : lost}`
}
