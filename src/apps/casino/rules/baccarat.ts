// Baccarat from a shoe of eight decks. Nobody has a choice: fixed rules say who draws a third card.
import { type Card, dealFrom, shuffledDecks } from './cards.ts'
import type { Below } from './draws.ts'
import { floorToTenth } from './money.ts'

export type BaccaratKind = 'player' | 'banker' | 'tie'

export interface Coup {
  readonly player: readonly Card[]
  readonly banker: readonly Card[]
  /** Whether one side had 8 or 9 with its first two cards. */
  readonly natural: boolean
  readonly winner: BaccaratKind
}

const BACCARAT_DECKS = 8
/** The shoe is filled again when it has fewer cards than this. A coup takes at most 6. */
const BACCARAT_RESHUFFLE_BELOW = 16

const baccaratValue = ({ rank }: Card): number => (rank >= 10 ? 0 : rank)

export const baccaratTotal = (cards: readonly Card[]): number =>
  cards.reduce((sum, card) => sum + baccaratValue(card), 0) % 10

/** For each total of the banker: the values of the player's third card at which the banker draws a card. */
const BANKER_DRAWS: readonly string[] = ['0123456789', '0123456789', '0123456789', '012345679', '234567', '4567', '67']

function bankerDraws(total: number, third: Card | undefined): boolean {
  return third ? (BANKER_DRAWS[total]?.includes(String(baccaratValue(third))) ?? false) : total <= 5
}

/** `draw` returns the next card of the shoe. */
export function dealCoup(draw: () => Card): Coup {
  const player: Card[] = []
  const banker: Card[] = []
  for (const side of [player, banker, player, banker]) side.push(draw())
  const natural = Math.max(baccaratTotal(player), baccaratTotal(banker)) >= 8
  if (!natural) {
    if (baccaratTotal(player) <= 5) player.push(draw())
    if (bankerDraws(baccaratTotal(banker), player[2])) banker.push(draw())
  }
  const lead = baccaratTotal(player) - baccaratTotal(banker)
  return { player, banker, natural, winner: lead > 0 ? 'player' : lead < 0 ? 'banker' : 'tie' }
}

export const newBaccaratShoe = (below: Below): Card[] => shuffledDecks(BACCARAT_DECKS, below)

/** Deals from the shoe, which is filled again when it runs low. */
export function nextCoup(shoe: Card[], below: Below): Coup {
  if (shoe.length < BACCARAT_RESHUFFLE_BELOW) shoe.splice(0, shoe.length, ...newBaccaratShoe(below))
  return dealCoup(() => dealFrom(shoe, BACCARAT_DECKS, below))
}

/**
 * Dollars back, stake included. A bet on the banker pays 0.95 to 1. At a tie, bets on the player and on the banker come
 * back.
 */
export function baccaratReturn(kind: BaccaratKind, dollars: number, { winner }: Pick<Coup, 'winner'>): number {
  if (kind === 'tie') return winner === 'tie' ? 9 * dollars : 0
  if (winner === 'tie') return dollars
  if (winner !== kind) return 0
  return kind === 'player' ? 2 * dollars : dollars + floorToTenth(0.95 * dollars)
}
