// All games of the casino. README.md says how to add one.
import { atm } from './cage/atm.ts'
import type { Game } from './game.ts'
import { arcade } from './games/arcade/arcade.ts'
import { baccarat } from './games/baccarat.ts'
import { backRoom } from './games/back-room/back-room.ts'
import { blackjack } from './games/blackjack.ts'
import { blockGames } from './games/blocks/blocks.ts'
import { craps } from './games/craps.ts'
import { moneyWheel } from './games/money-wheel.ts'
import { roulette } from './games/roulette.ts'
import { slots } from './machines/slots.ts'
import { videoPoker } from './machines/video-poker.ts'
import { together } from './together/together.ts'

/**
 * The entries are functions, not running games. Each builds its game's state anew when it is
 * called with a `House`, so nothing about a player may be kept in this list, which stays the same
 * when another identity plays.
 */
export const GAMES: readonly Game[] = [
  blackjack,
  together,
  roulette,
  craps,
  baccarat,
  moneyWheel,
  blockGames,
  backRoom,
  slots,
  videoPoker,
  atm,
  arcade,
]
