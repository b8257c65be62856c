// Every game of the casino, a line each. A floor opens in the elevator with its first game.
import { atm } from './cage/atm.ts'
import type { Game } from './game.ts'
import { blackjack } from './games/blackjack.ts'
import { slots } from './machines/slots.ts'

export const GAMES: readonly Game[] = [blackjack, slots, atm]
