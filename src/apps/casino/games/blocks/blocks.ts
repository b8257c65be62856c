// The games that the chain's blocks decide: race book and lotto. Their bets are kept on slips, never on a table.
import { SILK_COLOURS } from '../../draw/games/race.ts'
import type { Game } from '../../game.ts'
import { oddsText } from '../../rules/races.ts'
import { Lotto } from './lotto.ts'
import { newestOf } from './newest.ts'
import { RaceBook, runShares } from './race-book.ts'

/** How long the board on the floor shows a race. */
const BOARD_MS = 30_000
/** Time between two balls on the lotto board on the wall. */
const BALL_MS = 320

export const blockGames: Game = (house) => {
  const newest = newestOf(house.chain)
  return {
    views: { race: new RaceBook(house, newest), keno: new Lotto(house, newest) },
    outside: (now) => {
      const { open, ran, drawn } = newest() ?? {}
      return {
        chainFails: house.chain.failing,
        race: open?.horses.map(({ name, win, post }) => ({
          name,
          odds: oddsText(win),
          silks: SILK_COLOURS[post - 1] ?? '',
        })),
        track: ran && now - ran.at < BOARD_MS ? runShares(ran.run, (now - ran.at) / 1000) : undefined,
        lottoBalls: drawn?.draw.balls.slice(0, Math.floor((now - drawn.at) / BALL_MS)),
      }
    },
  }
}
