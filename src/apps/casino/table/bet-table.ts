// The common part of roulette, craps, baccarat, the money wheel and the back room: the player lays chips on places, and
// one result decides all bets, or at craps some of them.
import type { Pen } from '../draw/base/pen.ts'
import type { Felt } from '../draw/felt/shade.ts'
import type { DrawnSpot, PlayArea } from '../draw/games/view.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button, House, Spot, View } from '../game.ts'
import type { Limits } from '../hand/chips.ts'
import { formatDollars, roundTenth } from '../rules/money.ts'
import { drawFeltTable, type FeltArea, type FeltTable, rackSpots } from './felt-table.ts'

/** How many dollars are on each place. */
export type Bets<Place> = ReadonlyMap<Place, number>

export const totalOf = (bets: Bets<unknown>): number => [...bets.values()].reduce((sum, dollars) => sum + dollars, 0)

interface Outcome<Place> {
  /** Dollars that come back to the player. */
  readonly back: number
  /** The bets that stay on the table after the result. */
  readonly stays?: Bets<Place>
}

/** The round that the picture is showing. Its result is decided when it begins, and paid when it ends. */
interface Round<Place, Result> extends Outcome<Place> {
  readonly result: Result
  readonly at: number
}

export abstract class BetTable<Place extends string | number, Result> implements View {
  /** Null if the game paints the whole room itself. */
  protected abstract readonly felt: Felt | null
  /** The name of the game, such as "roulette", for telling the floor where somebody has won. */
  protected abstract readonly where: string
  /** What the table says: how the last round ended, or what to do. */
  protected abstract readonly msg: string
  protected readonly house: House
  protected limits: Limits = [1, 500]
  protected bets: Bets<Place> = new Map()
  protected round: Round<Place, Result> | null = null
  private lastBets: Bets<Place> = new Map()
  private drawn: FeltTable<DrawnSpot<Place>> | null = null

  constructor(house: House) {
    this.house = house
  }

  /** Paints the game, and returns the places that take chips. */
  protected abstract paint(pen: Pen, area: FeltArea, now: number): readonly DrawnSpot<Place>[]
  /** How many of these dollars a place takes now. If it takes none, tells the player why. */
  protected abstract room(place: Place, dollars: number): number
  protected abstract outcome(result: Result): Outcome<Place>
  /** How long the picture plays a round before the bets are paid, in milliseconds. */
  protected abstract lasts(result: Result): number
  /** Called when a result has been paid: sets the words for it and makes its sound. */
  protected abstract ended(result: Result, net: number, back: number): void
  abstract buttons(): readonly Button[]

  /** Called with each frame of a round. */
  protected follow(_result: Result, _elapsed: number): void {}
  /** Clears the words about the last result. */
  protected begun(): void {}
  /** Why a bet has to stay where it is; null if it can be taken back. */
  protected stuck(_place: Place): string | null {
    return null
  }

  /** How many dollars the player would get back if the casino closed now. */
  get owed(): number {
    const { round, bets } = this
    return round ? round.back + totalOf(round.stays ?? new Map()) : totalOf(bets)
  }

  enter({ use }: FloorThing): void {
    this.limits = use?.limits ?? [1, 500]
    this.drawn = null
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { round } = this
    if (round) {
      this.follow(round.result, now - round.at)
      if (now - round.at >= this.lasts(round.result)) this.settle()
    }
    this.drawn = drawFeltTable(pen, this.house, area, this.felt, this.limits, (ctx, felt) => this.paint(ctx, felt, now))
  }

  spots(): readonly Spot[] {
    if (!this.drawn) return []
    const { cells, rack } = this.drawn
    return [
      ...cells.map(
        ({ what, ...box }): Spot => ({
          ...box,
          id: String(what),
          on: this.bets.get(what) ?? 0,
          place: (dollars) => this.place(what, dollars),
          take: () => this.take(what),
        }),
      ),
      ...rackSpots(this.house, rack),
    ]
  }

  private place(what: Place, dollars: number): number {
    const taken = this.round ? 0 : this.room(what, dollars)
    if (taken <= 0 || !this.house.take(taken)) return 0
    this.begun()
    this.bets = new Map(this.bets).set(what, (this.bets.get(what) ?? 0) + taken)
    this.house.sound('chip')
    return taken
  }

  private take(what: Place): number {
    const on = this.bets.get(what) ?? 0
    if (this.round || !on) return 0
    const why = this.stuck(what)
    if (why) {
      this.house.tell(why)
      return 0
    }
    return this.giveBack([what])
  }

  /** Gives back all bets that can be taken back, and returns how much that was. */
  protected clear(isSilent = false): number {
    if (this.round) return 0
    const back = this.giveBack([...this.bets.keys()].filter((what) => !this.stuck(what)))
    if (back && !isSilent) this.house.sound('chip')
    return back
  }

  private giveBack(places: readonly Place[]): number {
    const back = places.reduce((sum, what) => sum + (this.bets.get(what) ?? 0), 0)
    this.bets = new Map([...this.bets].filter(([what]) => !places.includes(what)))
    this.house.give(back)
    return back
  }

  /** How many dollars it costs to repeat the last bets; 0 if there are chips on the table. */
  private get repeats(): number {
    return totalOf(this.bets) ? 0 : totalOf(this.lastBets)
  }

  /** Whether there are bets to play for. If the table is empty, this puts the last bets down again. */
  protected isLaid(): boolean {
    const { repeats } = this
    if (totalOf(this.bets)) return true
    if (!repeats || !this.house.take(repeats)) return false
    this.bets = this.lastBets
    return true
  }

  /** Begins a round whose result is already decided. The picture shows the result later. */
  protected begin(result: Result): void {
    this.lastBets = this.bets
    this.round = { ...this.outcome(result), result, at: this.house.now() }
  }

  /** Ends the current round, and pays it. */
  protected settle(): void {
    const { round, house } = this
    if (!round) return
    const { result, back, stays = new Map() } = round
    const net = roundTenth(back + totalOf(stays) - totalOf(this.bets))
    this.round = null
    this.bets = stays
    house.give(back)
    this.ended(result, net, back)
    house.won(net, this.where)
  }

  /** Forgets the last bets. Call this when another game begins at this table. */
  protected forget(): void {
    this.lastBets = new Map()
  }

  /**
   * Returns the button "Clear" and the button that plays. If the table is empty, the second one repeats the last bets,
   * and says what they cost.
   */
  protected playKeys(label: string, press: () => void, again = (sum: string) => `same bets ${sum}`): readonly Button[] {
    const { repeats, house } = this
    const off = this.round !== null
    const clear = () => {
      house.hand.empty()
      this.clear()
    }
    const isLaid = totalOf(this.bets) > 0
    const play = repeats && !off ? `${label}, ${again(formatDollars(repeats))}` : label
    return [
      { label: 'Clear', kind: 'quiet', off: off || !(isLaid || house.hand.held.length), press: clear },
      { label: play, kind: 'main', off: off || !(repeats || isLaid), press },
    ]
  }

  leave(): void {
    const { round } = this
    this.settle()
    this.clear(true)
    if (round) this.house.tell(this.msg)
  }
}

/** "17: you win $350", "17: $20 back", "17: no win this time". */
export function resultWords(label: string, net: number, back: number): string {
  if (net > 0) return `${label}: you win ${formatDollars(net)}`
  return back ? `${label}: ${formatDollars(back)} back` : `${label}: no win this time`
}
