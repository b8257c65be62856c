// Blackjack with everybody on the floor. The network deals the cards and says whose turn it is, but it never has the
// player's chips. The player's device takes the stake after the deal. When the hand is over, the device checks it and
// pays by its own rules.

import { timeSince } from '#common/clock.ts'
import { readAs } from '#common/shape.ts'
import type { TableState } from '#games/rooms/events.ts'
import { withHandle } from '#games/rooms/people.ts'
import type { Pen } from '../draw/base/pen.ts'
import { type HalfMoon, seatCircle } from '../draw/games/half-moon.ts'
import { drawSharedTable, SHARED_SEAT_PLACES, type SharedTablePicture } from '../draw/games/shared-blackjack.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button, Game, House, Spot, View } from '../game.ts'
import type { Limits } from '../hand/chips.ts'
import { type BlackjackAction, handReturns } from '../rules/blackjack.ts'
import { floorToTenth, formatDollars, roundTenth } from '../rules/money.ts'
import { handResult, showDealer, TURN_MS } from '../table/dealer.ts'
import { drawRack, rackCounts, rackSpots } from '../table/felt-table.ts'
import { checkRound, type Verdict } from './check.ts'
import { keepPending, keptHands, markSettled, newPending, type PendingHand } from './pending.ts'
import { isRevealed, sharedPicture } from './picture.ts'
import { type SharedSeat, SharedView, type TableRound } from './view.ts'

const BIG_WIN = 500
/** A hand keeps its player on the floor for at most this long after the deal. */
const HAND_MS = 150_000
/** The number of hands for which the device remembers what the network announced before the deal. */
const KEPT_HANDS = 12
/** The order in which free seats are taken: from the middle outwards. */
const SEATS = [2, 1, 3, 0, 4]

export const together: Game = (house) => {
  const table = new Together(house)
  return {
    views: { together: table },
    owed: () => ({ dollars: table.owed }),
    stay: () => {
      const { mine } = keptHands(house.identity)
      // Keep players only on the table's own floor. If the app closed in the middle of a hand, they need the elevator
      // to get back there.
      const isPlayed = mine !== null && mine.room === house.table.room && timeSince(mine.at) < HAND_MS
      return isPlayed ? 'Your hand at the blackjack table is still being played.' : null
    },
  }
}

export class Together implements View {
  /** Dollars that come back to the player once the dealer has turned the cards. */
  owed = 0
  private readonly house: House
  /** The table as the network last reported it, and when. */
  private view: SharedView | null = null
  private heardAt = 0
  /** The hash of each hand's seed, as the network announced it before the deal, by the number of the hand. */
  private announced: ReadonlyMap<number, string> = new Map()
  private check: { commit: string; hand: number; verdict: Verdict | null } | null = null
  private result: { commit: string; words: string; net: number } | null = null
  private limits: Limits = [5, 500]
  private isAtTable = false
  /** Whether the player has come to the table but not asked for a seat yet. */
  private wantsSeat = false
  /**
   * Whether a request is waiting for the table's answer. `ask` then sends no other, so that one press brings only one
   * card.
   */
  private isAsking = false
  /** Dollars in the circle. They are laid out, but taken only when the hand is dealt. */
  private bet = 0
  private last = 0
  private revealed = ''
  private shown = 0
  private turnedAt = 0
  private layout: HalfMoon | null = null

  constructor(house: House) {
    this.house = house
    house.table.listen((state, isAnswer) => this.hear(state, isAnswer))
  }

  private get seat(): SharedSeat | null {
    const { view } = this
    return (view?.you && view.seats[view.you.seat]) ?? null
  }
  private get takesBets(): boolean {
    return this.view?.phase === 'waiting' || this.view?.phase === 'betting'
  }
  /** Whether the player has cards on the table. */
  private get isDealt(): boolean {
    return !this.takesBets && this.seat?.hand != null
  }

  private hear(state: TableState | null, isAnswer: boolean): void {
    if (!state) {
      this.view = null
      this.announced = new Map()
      return
    }
    const told = readAs(SharedView, state)
    const view = told && { ...told, seats: told.seats.map((seat) => seat && withHandle(seat)) }
    const before = this.view
    if (!view || (isAnswer && before && view.now < before.now)) return
    // If the hand's number has gone down, the table has started again.
    if (before && view.hand < before.hand) this.announced = new Map()
    this.view = view
    this.heardAt = this.house.now()
    const { hand, commit, last } = view
    if (this.takesBets && !this.announced.has(hand))
      this.announced = new Map([...this.announced, [hand, commit] as const].slice(-KEPT_HANDS))
    if (before && before.commit !== commit) this.pay()
    this.followHand(view)
    if (view.phase === 'over' && this.revealed !== commit) {
      this.revealed = commit
      this.shown = 1
      this.turnedAt = this.house.now()
    }
    if (last && last.commit !== this.check?.commit)
      this.check = { ...last, verdict: checkRound(last, this.announced.get(last.hand)) }
    this.sitDown()
  }

  /**
   * Takes the stake when the player's hand is dealt, once for each hand. Settles the hand when the network reports its
   * end.
   */
  private followHand(view: SharedView): void {
    const { identity } = this.house
    const { mine } = keptHands(identity)
    if (mine?.room === view.room && mine.commit !== view.commit) {
      if (view.last?.commit === mine.commit) this.settle(mine, view.last)
      else this.giveUp(mine)
    }
    const { seat } = this
    if (seat && this.isDealt) this.playFor(view, seat)
    const now = keptHands(identity).mine
    if (now && now.room === view.room && view.last?.commit === now.commit) this.settle(now, view.last)
  }

  /**
   * Forgets a hand whose result this device did not hear in time. The network reports only the newest finished hand.
   */
  private giveUp({ taken }: PendingHand): void {
    const { identity, tell } = this.house
    keepPending(identity, null)
    if (taken)
      tell(`Nobody here saw how your last hand of blackjack ended, so its ${formatDollars(taken)} in chips are gone.`)
  }

  private playFor({ room, commit, hand }: SharedView, seat: SharedSeat): void {
    const { house } = this
    const kept = keptHands(house.identity)
    if (kept.done.includes(commit)) return
    let mine = kept.mine
    if (mine?.commit !== commit) {
      const want = seat.bet || (seat.hand?.bet ?? 0)
      const taken = house.take(want) ? want : 0
      mine = newPending({ room, commit, hand, seat: seat.id, want, taken })
      this.bet = 0
      if (taken) this.last = want
      else house.tell(`That hand's ${formatDollars(want)} is more than your chips: it plays for nothing.`)
    }
    // If the player has doubled or split, take the rest of the stake.
    const riding = (seat.hand?.bet ?? 0) + (seat.hand2?.bet ?? 0)
    const more = riding - mine.want
    if (more > 0) mine = { ...mine, want: riding, taken: mine.taken + (mine.taken && house.take(more) ? more : 0) }
    if (mine !== kept.mine) keepPending(house.identity, mine)
  }

  /** Settles a hand that is over. If the player's chips covered only part of the stake, only that part is paid. */
  private settle(mine: PendingHand, { seats, dealer, commit }: TableRound): void {
    markSettled(this.house.identity, mine)
    const { taken } = mine
    if (!taken) return
    const hands = seats.filter(({ id }) => id === mine.seat)
    const bets = hands.reduce((sum, { bet }) => sum + bet, 0)
    const returns = hands.reduce((sum, { cards, bet, split }) => sum + handReturns(cards, bet, dealer, split), 0)
    const paid = hands.length ? floorToTenth((returns * taken) / Math.max(bets, taken)) : taken
    const net = roundTenth(paid - taken)
    this.owed += paid
    this.result = { commit, net, words: handResult(hands, net) }
    if (this.isAtTable && commit === this.view?.commit) return
    // The player is no longer watching this hand, so it can be paid at once.
    this.pay()
    this.house.tell(`Your last hand of blackjack: ${this.result.words}`)
  }

  private pay(): void {
    const { house, owed, result } = this
    if (!owed) return
    this.owed = 0
    house.give(owed)
    if (result && result.net >= BIG_WIN) house.shout(`Up ${formatDollars(result.net)} on a hand of blackjack together!`)
  }

  private async ask(request: object): Promise<boolean> {
    if (this.isAsking) return false
    this.isAsking = true
    try {
      return await this.house.table.ask(request)
    } finally {
      this.isAsking = false
    }
  }

  enter({ use }: FloorThing): void {
    this.limits = use?.limits ?? [5, 500]
    this.isAtTable = true
    this.result = null
    this.layout = null
    this.wantsSeat = true
    this.sitDown()
  }

  /** Asks for a seat as soon as the table is known. */
  private sitDown(): void {
    if (!this.wantsSeat || !this.view) return
    this.wantsSeat = false
    if (!this.view.you) this.takeSeat()
  }

  private takeSeat(): void {
    const free = SEATS.find((at) => !this.view?.seats[at])
    if (free !== undefined) void this.ask({ do: 'sit', seat: free })
  }

  private async changeSeat(to: number): Promise<void> {
    const { house, seat } = this
    if (this.isDealt) house.tell('Change seats after this hand.')
    else if (seat?.bet) house.tell('Take your bet back first.')
    else {
      house.sound('step')
      if (!seat || (await this.ask({ do: 'leave' }))) await this.ask({ do: 'sit', seat: to })
    }
  }

  private place(dollars: number): number {
    const [, most] = this.limits
    if (!this.seat) this.house.tell('Sit down first.')
    if (!this.seat || this.isDealt) return 0
    const taken = Math.min(dollars, most - this.bet)
    if (taken < dollars) this.house.tell(`This table takes ${formatDollars(most)} at most.`)
    if (taken > 0) this.house.sound('chip')
    this.bet += taken
    return taken
  }

  private takeBack(): number {
    const { bet } = this
    if (!bet || this.isDealt || this.isAsking) return 0
    this.bet = 0
    if (this.seat?.bet && this.takesBets) void this.ask({ do: 'bet', amount: 0 })
    return bet
  }

  private betAtTable(dollars: number): void {
    this.house.hand.empty(true)
    void this.ask({ do: 'bet', amount: dollars })
  }

  private betAgain(): void {
    const { house, last } = this
    const chips = house.available() + house.hand.held.reduce((sum, value) => sum + value, 0)
    if (chips < last) {
      house.tell(`You have ${formatDollars(Math.floor(chips))} in chips.`)
      return
    }
    this.bet = last
    house.sound('chip')
    this.betAtTable(last)
  }

  private clear(): void {
    this.house.hand.empty()
    this.bet = 0
    if (this.seat?.bet && this.takesBets) void this.ask({ do: 'bet', amount: 0 })
  }

  private act(action: BlackjackAction): void {
    const { house, seat, layout } = this
    const stake = (seat?.on ? seat.hand2 : seat?.hand)?.bet ?? 0
    if ((action === 'double' || action === 'split') && house.available() < stake) {
      house.tell(`${action === 'double' ? 'Doubling' : 'Splitting'} takes ${formatDollars(stake)} more in chips.`)
      return
    }
    if (layout) showDealer(house, this.circleOf(layout), action, stake)
    if (action !== 'stand') house.sound('card')
    void this.ask({ do: action })
  }

  private circleOf(layout: HalfMoon): { cx: number; cy: number } {
    return seatCircle(layout, SHARED_SEAT_PLACES[this.view?.you?.seat ?? 2] ?? 0)
  }

  private turn(now: number): void {
    const { view, house, result } = this
    if (view?.phase !== 'over' || isRevealed(view, this.shown) || now - this.turnedAt < TURN_MS) return
    this.shown++
    this.turnedAt = now
    house.sound('card')
    if (!isRevealed(view, this.shown)) return
    this.pay()
    if (result?.commit !== view.commit) return
    house.sound(result.net > 0 ? 'win' : result.net < 0 ? 'lose' : 'chip')
    house.won(result.net)
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    this.turn(now)
    const picture = this.picture(now)
    this.layout = drawSharedTable(pen, area, picture)
    drawRack(pen, this.house, this.layout.rack, picture.counts)
  }

  /** Everything that the player sees of the table. */
  picture(now: number): SharedTablePicture {
    const { house, view, shown, bet, check, limits } = this
    const result = this.result?.commit === view?.commit ? this.result : null
    const sight = { view, elapsed: now - this.heardAt, shown, circle: bet, check, result }
    const sub = `Bets ${formatDollars(limits[0])} to ${formatDollars(limits[1])}`
    return { ...sharedPicture(sight), sub, counts: rackCounts(house, limits) }
  }

  spots(): readonly Spot[] {
    const { layout, view, house } = this
    if (!layout) return []
    const { cx, cy } = this.circleOf(layout)
    const own: Spot = {
      x: cx - 20,
      y: cy - 11,
      w: 40,
      h: 22,
      id: 'bet',
      on: this.isDealt ? 0 : this.bet,
      place: (dollars) => this.place(dollars),
      take: () => this.takeBack(),
    }
    const free = (view?.seats ?? []).flatMap((seat, at): Spot[] => {
      const { cx: x, cy: y } = seatCircle(layout, SHARED_SEAT_PLACES[at] ?? 0)
      return seat ? [] : [{ x: x - 16, y: y - 9, w: 32, h: 18, id: `seat${at}`, press: () => void this.changeSeat(at) }]
    })
    return [...(this.seat ? [own] : []), ...free, ...rackSpots(house, layout.rack)]
  }

  buttons(): readonly Button[] {
    const { view, seat, bet, last, limits, isAsking } = this
    if (!view?.you || !seat) {
      const isFull = view?.seats.every((one) => one !== null) ?? false
      const off = !view || isFull || isAsking
      return [{ label: isFull ? 'Table full' : 'Sit down', kind: 'main', off, press: () => this.takeSeat() }]
    }
    if (view.phase === 'playing' && seat.hand) {
      const { choices } = view.you
      const key = (label: string, action: BlackjackAction): Button => {
        return { label, off: isAsking || !choices[action], press: () => this.act(action) }
      }
      return [key('Hit', 'hit'), key('Stand', 'stand'), key('Double', 'double'), key('Split', 'split')]
    }
    const isEmpty = !bet && !seat.bet
    const clear: Button = {
      label: 'Clear',
      kind: 'quiet',
      off: isAsking || this.isDealt || isEmpty,
      press: () => this.clear(),
    }
    if (!this.takesBets) return [clear, { label: 'Next hand…', kind: 'main', off: true, press: () => {} }]
    if (isEmpty && last)
      return [
        clear,
        { label: `Bet ${formatDollars(last)} again`, kind: 'main', off: isAsking, press: () => this.betAgain() },
      ]
    const isIn = bet > 0 && bet === seat.bet
    const label = isIn ? `${formatDollars(bet)} bet` : bet ? `Bet ${formatDollars(bet)}` : 'Bet'
    const off = isAsking || bet < limits[0] || isIn
    return [clear, { label, kind: 'main', off, press: () => this.betAtTable(bet) }]
  }

  aside(): number {
    return this.bet
  }

  /** A hand that has been dealt goes on without its player. */
  leave(): void {
    const { house, seat } = this
    this.isAtTable = false
    this.wantsSeat = false
    this.bet = 0
    this.pay()
    if (seat) void house.table.ask({ do: 'leave' })
    if (keptHands(house.identity).mine) house.tell('Your hand stands. What it wins is yours when the dealer is done.')
  }
}
