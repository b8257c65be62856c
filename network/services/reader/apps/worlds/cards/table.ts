// The card table of the third floor: five seats, one dealer, and a hand that goes on whether its players act or not.
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { randomBytes } from '#common/random.ts'
import type { Identity } from '../members.ts'
import { type Card, commitmentTo, type Hand, isBlackjack, pointsOf, settle, shoeFrom, totalOf } from './dealing.ts'

const LEAST = 5
const MOST = 500
const SEATS = 5
/** How long people can still change their minds once everybody has bet. */
const LAST_CALL_MS = 3000

interface CardTimes {
  /** From the first bet to the deal, in milliseconds. */
  betting: number
  /** For each choice. Whoever makes none stands. */
  turn: number
  /** For looking at the result. */
  over: number
}

/** What a test may set. */
export interface CardsDesk {
  times: CardTimes
  /** The seed of the next hand; null for a random one. */
  seed: string | null
  /** Changes what the table tells about a finished hand, for instance to put a wrong card in it. */
  retell: (round: TableRound) => unknown
}

interface Seat extends Pick<Identity, 'id' | 'name' | 'number'> {
  bet: number
  hands: Hand[]
  leaving: boolean
}

export interface TableRound {
  hand: number
  commit: string
  seed: string
  dealer: Card[]
  seats: {
    seat: number
    id: string
    bet: number
    cards: Card[]
    split: boolean
    second: boolean
    returns: number
  }[]
}

/** Why the table refuses; null if it does not. */
type Refusal = string | null

export class CardTable {
  private readonly room: string
  private readonly desk: CardsDesk
  private readonly seats: (Seat | null)[] = Array(SEATS).fill(null)
  private phase: 'waiting' | 'betting' | 'playing' | 'over' = 'waiting'
  private number = 0
  private seed = ''
  private commit = ''
  private shoe: Card[] = []
  private dealer: Card[] = []
  private deadline: number | null = null
  private last: unknown = null

  constructor(room: string, desk: CardsDesk) {
    this.room = room
    this.desk = desk
    this.nextHand()
  }

  /** Begins a hand. Its seed stays secret until the hand is over, but everybody hears what binds the dealer to it. */
  private nextHand(): void {
    this.number++
    this.seed = this.desk.seed ?? toHex(randomBytes(32))
    this.desk.seed = null
    this.commit = commitmentTo(this.seed)
    this.phase = 'waiting'
    this.deadline = null
    this.dealer = []
    for (const [at, seat] of this.seats.entries()) {
      if (seat?.leaving) this.seats[at] = null
      else if (seat) Object.assign(seat, { bet: 0, hands: [] })
    }
  }

  private get takesBets(): boolean {
    return this.phase === 'waiting' || this.phase === 'betting'
  }

  private seatOf(id: string): Seat | undefined {
    return this.seats.find((seat) => seat?.id === id) ?? undefined
  }

  /** Whose turn it is, and with which hand. */
  private get turn(): { seat: Seat; hand: Hand } | null {
    if (this.phase !== 'playing') return null
    for (const seat of this.seats) {
      const hand = seat?.hands.find(({ done }) => !done)
      if (seat && hand) return { seat, hand }
    }
    return null
  }

  /** Does what a player asks for, or returns why not. */
  act(player: Identity, request: Readonly<Record<string, unknown>>): Refusal {
    switch (request.do) {
      case 'sit':
        return this.sit(player, Number(request.seat))
      case 'leave':
        this.leave(player.id)
        return null
      case 'bet':
        return this.bet(this.seatOf(player.id), Number(request.amount))
      case 'hit':
      case 'stand':
      case 'double':
      case 'split':
        return this.play(player.id, request.do)
      default:
        return 'Nobody does that here.'
    }
  }

  /** If two people ask for the same seat at once, the second one gets the nearest free one. */
  private sit({ id, name, number }: Identity, at: number): Refusal {
    const own = this.seatOf(id)
    if (own && own !== this.seats[at]) return 'You sit at this table already.'
    if (own) {
      own.leaving = false
      return null
    }
    if (!(at in this.seats)) return 'There is no such seat.'
    const free = [...this.seats.keys()].filter((seat) => !this.seats[seat])
    const [nearest] = free.sort((a, b) => Math.abs(a - at) - Math.abs(b - at))
    if (nearest === undefined) return 'All seats are taken.'
    this.seats[nearest] = { id, name, number, bet: 0, hands: [], leaving: false }
    return null
  }

  leave(id: string): void {
    const seat = this.seatOf(id)
    if (!seat) return
    if (seat.hands.length) {
      seat.leaving = true
      if (this.turn?.seat === seat) this.stand(seat)
    } else {
      this.seats[this.seats.indexOf(seat)] = null
      this.countBets()
    }
  }

  private bet(seat: Seat | undefined, dollars: number): Refusal {
    if (!seat) return 'Sit down first.'
    if (!this.takesBets) return 'The next hand comes soon.'
    if (dollars !== 0 && !(Number.isInteger(dollars) && dollars >= LEAST && dollars <= MOST))
      return `This table takes $${LEAST} to $${MOST}.`
    seat.bet = dollars
    this.countBets()
    return null
  }

  private countBets(): void {
    if (!this.takesBets) return
    const seated = this.seats.filter((seat) => seat !== null)
    const bets = seated.filter(({ bet }) => bet > 0)
    if (!bets.length) {
      this.phase = 'waiting'
      this.deadline = null
      return
    }
    const { betting } = this.desk.times
    this.phase = 'betting'
    this.deadline ??= now() + betting
    // Nobody is left to wait for.
    if (bets.length === seated.length) this.deadline = Math.min(this.deadline, now() + LAST_CALL_MS)
  }

  private draw = (): Card => this.shoe.pop() as Card

  private deal(): void {
    this.shoe = shoeFrom(this.seed)
    this.phase = 'playing'
    const players = this.seats.filter((seat) => seat !== null).filter(({ bet }) => bet > 0)
    for (const seat of players) seat.hands = [{ bet: seat.bet, cards: [], split: false, done: false }]
    const hands = players.flatMap((seat) => seat.hands)
    for (const _ of ['first', 'second'])
      for (const { cards } of [...hands, { cards: this.dealer }]) cards.push(this.draw())
    const isOver = isBlackjack({ cards: this.dealer, split: false })
    for (const hand of hands) hand.done = isOver || isBlackjack(hand)
    this.goOn()
  }

  /** Gives the next choice its time; after the last one, the dealer plays. */
  private goOn(): void {
    while (this.turn?.seat.leaving) this.turn.hand.done = true
    if (this.turn) {
      this.deadline = now() + this.desk.times.turn
      return
    }
    settle(
      this.seats.flatMap((seat) => seat?.hands ?? []),
      this.dealer,
      this.draw,
    )
    this.phase = 'over'
    this.deadline = now() + this.desk.times.over
    this.last = this.desk.retell(this.round())
  }

  private round(): TableRound {
    const { number: hand, commit, seed, dealer } = this
    const seats = this.seats.flatMap((seat, at) =>
      (seat?.hands ?? []).map(({ bet, cards, split, returns = 0 }, which) => {
        return { seat: at, id: seat?.id ?? '', bet, cards, split, second: which === 1, returns }
      }),
    )
    return { hand, commit, seed, dealer, seats }
  }

  private choices({ seat, hand }: { seat: Seat; hand: Hand }): Record<'hit' | 'stand' | 'double' | 'split', boolean> {
    const [first, second, third] = hand.cards
    const isFirst = first !== undefined && second !== undefined && !third
    const split = isFirst && seat.hands.length === 1 && pointsOf(first) === pointsOf(second)
    return { hit: true, stand: true, double: isFirst, split }
  }

  private play(id: string, choice: 'hit' | 'stand' | 'double' | 'split'): Refusal {
    const { turn } = this
    if (turn?.seat.id !== id) return 'It is not your turn.'
    if (!this.choices(turn)[choice]) return 'That can not be done with these cards.'
    const { seat, hand } = turn
    if (choice === 'stand') hand.done = true
    else if (choice === 'split') this.split(seat, hand)
    else {
      if (choice === 'double') hand.bet *= 2
      hand.cards.push(this.draw())
      hand.done = choice === 'double' || totalOf(hand.cards).total >= 21
    }
    this.goOn()
    return null
  }

  private split(seat: Seat, { cards, bet }: Hand): void {
    const isAces = cards[0]?.rank === 1
    seat.hands = cards.map((card) => {
      const both = [card, this.draw()]
      return { bet, cards: both, split: true, done: isAces || totalOf(both).total === 21 }
    })
  }

  private stand(seat: Seat): void {
    for (const hand of seat.hands) hand.done = true
    this.goOn()
  }

  /** Returns whether something changed. */
  tick(): boolean {
    if (this.deadline === null || now() < this.deadline) return false
    if (this.phase === 'betting') this.deal()
    else if (this.phase === 'over') this.nextHand()
    else if (this.turn) {
      this.turn.hand.done = true
      this.goOn()
    }
    return true
  }

  /** The whole table, as somebody on the floor sees it. */
  viewFor(id: string) {
    const { room, number: hand, commit, phase, dealer, last, deadline, turn } = this
    const at = this.seats.findIndex((seat) => seat?.id === id)
    const none = { hit: false, stand: false, double: false, split: false }
    return {
      room,
      hand,
      commit,
      phase,
      last,
      deadline,
      now: now(),
      dealer: phase === 'playing' ? dealer.map((card, which) => (which === 1 ? null : card)) : dealer,
      seats: this.seats.map((seat) => seat && shownSeat(seat, turn)),
      you: at < 0 ? null : { seat: at, choices: turn?.seat.id === id ? this.choices(turn) : none },
    }
  }
}

function shownSeat(seat: Seat, turn: { seat: Seat; hand: Hand } | null) {
  const { id, name, number, bet, hands, leaving } = seat
  const [hand = null, hand2 = null] = hands.map(({ bet: stake, cards, outcome, returns }) => {
    return { bet: stake, cards, ...totalOf(cards), ...(outcome && { outcome, returns }) }
  })
  const isTurn = turn?.seat === seat
  return { id, name, number, bet, hand, hand2, on: isTurn && turn.hand === hands[1] ? 1 : 0, turn: isTurn, leaving }
}
