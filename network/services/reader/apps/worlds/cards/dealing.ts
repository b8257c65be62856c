// The dealer's side of blackjack: shoes, totals and payouts. It shares nothing with the app's own rules, which check
// every hand that is dealt here: a mistake in shared code would never show.
import { createHash, createHmac } from 'node:crypto'

export interface Card {
  /** 1 is the ace, 11 to 13 jack, queen and king. */
  rank: number
  /** Spades, hearts, diamonds, clubs: 0 to 3. */
  suit: number
}

const bytesOf = (seed: string) => Buffer.from(seed, 'hex')

/** Told before the deal, to bind the dealer to the seed. */
export const commitmentTo = (seed: string): string => createHash('sha256').update(bytesOf(seed)).digest('hex')

/** Whole numbers below 2^32 without end, made from the seed with one keyed hash after the other. */
function* wordsOf(seed: string): Generator<number, never> {
  for (let block = 0; ; block++) {
    const counter = Buffer.alloc(4)
    counter.writeUInt32BE(block)
    const digest = createHmac('sha256', bytesOf(seed)).update(counter).digest()
    for (let at = 0; at < digest.length; at += 4) yield digest.readUInt32BE(at)
  }
}

/** Six shuffled decks; cards are dealt from the end. */
export function shoeFrom(seed: string): Card[] {
  const words = wordsOf(seed)
  const below = (n: number): number => {
    const whole = 2 ** 32 - (2 ** 32 % n)
    for (;;) {
      const { value } = words.next()
      if (value < whole) return value % n
    }
  }
  const shoe: Card[] = []
  for (let deck = 0; deck < 6; deck++)
    for (let suit = 0; suit < 4; suit++) for (let rank = 1; rank <= 13; rank++) shoe.push({ rank, suit })
  for (let last = shoe.length - 1; last > 0; last--) {
    const other = below(last + 1)
    const a = shoe[last] as Card
    const b = shoe[other] as Card
    shoe[last] = b
    shoe[other] = a
  }
  return shoe
}

export const pointsOf = ({ rank }: Card): number => (rank > 10 ? 10 : rank)

/** An ace counts ten more where that leaves 21 or less. */
export function totalOf(cards: readonly Card[]): { total: number; soft: boolean } {
  const low = cards.reduce((sum, card) => sum + pointsOf(card), 0)
  const soft = low <= 11 && cards.some(({ rank }) => rank === 1)
  return { total: soft ? low + 10 : low, soft }
}

export interface Hand {
  bet: number
  cards: Card[]
  /** Whether it is one of the two hands that a split made. */
  split: boolean
  done: boolean
  outcome?: 'bust' | 'blackjack' | 'win' | 'push' | 'lose'
  /** Dollars, stake included. */
  returns?: number
}

const isNatural = (cards: readonly Card[]) => cards.length === 2 && totalOf(cards).total === 21
export const isBlackjack = ({ cards, split }: Pick<Hand, 'cards' | 'split'>): boolean => !split && isNatural(cards)

function outcomeOf(hand: Hand, dealer: readonly Card[]): readonly [NonNullable<Hand['outcome']>, times: number] {
  const own = totalOf(hand.cards).total
  const house = totalOf(dealer).total
  if (own > 21) return ['bust', 0]
  if (isBlackjack(hand)) return isNatural(dealer) ? ['push', 1] : ['blackjack', 2.5]
  if (isNatural(dealer)) return ['lose', 0]
  if (house > 21 || own > house) return ['win', 2]
  return own === house ? ['push', 1] : ['lose', 0]
}

/** Lets the dealer draw to 16, unless nobody is left to beat, and settles every hand. */
export function settle(hands: readonly Hand[], dealer: Card[], draw: () => Card): void {
  const isOpen = hands.some((hand) => totalOf(hand.cards).total <= 21 && !isBlackjack(hand))
  if (isOpen && !isNatural(dealer)) while (totalOf(dealer).total < 17) dealer.push(draw())
  for (const hand of hands) {
    const [outcome, times] = outcomeOf(hand, dealer)
    Object.assign(hand, { outcome, returns: hand.bet * times, done: true })
  }
}
