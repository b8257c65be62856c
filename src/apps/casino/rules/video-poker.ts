// Video poker: five cards, keep any, draw once. The lowest pair that pays is a pair of jacks.
import { Failure } from '#common/errors.ts'
import { type Card, shuffledDecks } from './cards.ts'
import type { Below } from './draws.ts'

type PokerHandKey =
  'royal' | 'straight-flush' | 'four' | 'full-house' | 'flush' | 'straight' | 'three' | 'two-pair' | 'jacks' | 'nothing'

interface PokerHandRecord {
  readonly name: string
  /** What the machine's pay table calls the hand. */
  readonly label: string
  /** Credits back for each credit bet. */
  readonly pays: number
}

/** The highest first, as the machine's pay table shows them. */
const HANDS: Readonly<Record<PokerHandKey, PokerHandRecord>> = {
  royal: { name: 'Royal flush', label: 'ROYAL FLUSH', pays: 250 },
  'straight-flush': { name: 'Straight flush', label: 'STRAIGHT FLUSH', pays: 50 },
  four: { name: 'Four of a kind', label: '4 OF A KIND', pays: 25 },
  'full-house': { name: 'Full house', label: 'FULL HOUSE', pays: 9 },
  flush: { name: 'Flush', label: 'FLUSH', pays: 6 },
  straight: { name: 'Straight', label: 'STRAIGHT', pays: 4 },
  three: { name: 'Three of a kind', label: '3 OF A KIND', pays: 3 },
  'two-pair': { name: 'Two pair', label: 'TWO PAIR', pays: 2 },
  jacks: { name: 'Jacks or better', label: 'JACKS OR BETTER', pays: 1 },
  nothing: { name: 'No win', label: '', pays: 0 },
}

export const MOST_CREDITS = 5
const FULL_ROYAL = 4000

export const pokerHandName = (hand: PokerHandKey): string => HANDS[hand].name

/**
 * Returns how many credits the player gets back for a hand, including the bet. A royal flush pays a bonus if five
 * credits were bet.
 */
export const pokerPay = (hand: PokerHandKey, credits: number): number =>
  hand === 'royal' && credits === MOST_CREDITS ? FULL_ROYAL : HANDS[hand].pays * credits

/** The machine's pay table: what each hand pays for one to five credits. */
export const POKER_PAY_ROWS: readonly { hand: PokerHandKey; label: string; pays: readonly number[] }[] = (
  Object.keys(HANDS) as PokerHandKey[]
)
  .filter((hand) => hand !== 'nothing')
  .map((hand) => ({ hand, label: HANDS[hand].label, pays: [1, 2, 3, 4, 5].map((credits) => pokerPay(hand, credits)) }))

/** Which hand five cards make. An ace can begin or end a straight, but not be in its middle. */
export function pokerHandRank(cards: readonly Card[]): PokerHandKey {
  if (cards.length !== 5) throw new Failure('invalid', 'A poker hand is five cards.')
  const counts = new Map<number, number>()
  for (const { rank } of cards) counts.set(rank, (counts.get(rank) ?? 0) + 1)
  const shape = [...counts.values()].sort((a, b) => b - a).join('')
  const ranks = [...counts.keys()].sort((a, b) => a - b)
  const isFlush = cards.every(({ suit }) => suit === cards[0]?.suit)
  const isHighest = ranks.join() === '1,10,11,12,13'
  const isStraight = isHighest || (shape === '11111' && (ranks[4] ?? 0) - (ranks[0] ?? 0) === 4)
  if (isFlush && isHighest) return 'royal'
  if (isFlush && isStraight) return 'straight-flush'
  if (shape === '41') return 'four'
  if (shape === '32') return 'full-house'
  if (isFlush) return 'flush'
  if (isStraight) return 'straight'
  if (shape === '311') return 'three'
  if (shape === '221') return 'two-pair'
  const isHighPair = [...counts].some(([rank, count]) => count === 2 && (rank === 1 || rank >= 11))
  return isHighPair ? 'jacks' : 'nothing'
}

/** One hand. Every step changes this record and returns it. */
export interface PokerRound {
  /** The rest of the deck, from which the draw takes its cards. */
  deck: Card[]
  cards: Card[]
  held: boolean[]
  credits: number
  phase: 'dealt' | 'over'
  hand?: PokerHandKey
  /** Credits paid. */
  pays?: number
}

export function dealPokerRound(credits: number, below: Below): PokerRound {
  if (!Number.isInteger(credits) || credits < 1 || credits > MOST_CREDITS)
    throw new Failure('invalid', 'Bet one to five credits.')
  const deck = shuffledDecks(1, below)
  const cards = deck.splice(-5).reverse()
  return { deck, cards, held: cards.map(() => false), credits, phase: 'dealt' }
}

export function toggleHeld(round: PokerRound, i: number): PokerRound {
  if (round.phase === 'dealt' && i in round.held) round.held[i] = !round.held[i]
  return round
}

/** Replaces the cards that are not held, and works out what the hand pays. */
export function completePokerRound(round: PokerRound): PokerRound {
  if (round.phase !== 'dealt') throw new Failure('invalid', 'Deal a hand first.')
  round.cards = round.cards.map((card, i) => (round.held[i] ? card : (round.deck.pop() ?? card)))
  round.hand = pokerHandRank(round.cards)
  round.pays = pokerPay(round.hand, round.credits)
  round.phase = 'over'
  return round
}

/** How many credits the player would get if they left now. Leaving replaces the cards that are not held. */
export const pokerReturnsIfLeft = (round: PokerRound | null): number =>
  round?.phase === 'dealt' ? (completePokerRound(structuredClone(round)).pays ?? 0) : 0
