// Baccarat against the house. All cards of a round (a "coup") are dealt when it begins, and then turned one by one.
import type { Pen } from '../draw/base/pen.ts'
import { drawBaccaratTable } from '../draw/games/baccarat.ts'
import type { Button, Game, House } from '../game.ts'
import {
  type BaccaratKind,
  baccaratReturn,
  baccaratTotal,
  type Coup,
  newBaccaratShoe,
  nextCoup,
} from '../rules/baccarat.ts'
import type { Card } from '../rules/cards.ts'
import { formatDollars } from '../rules/money.ts'
import { BetTable, totalOf } from '../table/bet-table.ts'
import type { FeltArea } from '../table/felt-table.ts'

const TURN_MS = 420
/** An extra wait after the last card, before the bets are paid. */
const PAUSE_MS = 300
const KEPT_WINNERS = 40
const NO_BETS: Readonly<Record<BaccaratKind, number>> = { player: 0, banker: 0, tie: 0 }

export const baccarat: Game = (house) => {
  const table = new BaccaratTable(house)
  return { views: { baccarat: table }, owed: () => ({ dollars: table.owed }) }
}

/** The cards in the order in which they are turned: one of the player's, one of the banker's, and so on. */
const inOrder = ({ player, banker }: Coup): readonly Card[] =>
  [0, 1, 2].flatMap((at) => [player[at], banker[at]].filter((card) => card !== undefined))

class BaccaratTable extends BetTable<BaccaratKind, Coup> {
  protected readonly felt = 'blue'
  protected readonly where = 'baccarat'
  private readonly shoe: Card[]
  /** The cards on the table. They stay there until the next chip is laid or the next cards are dealt. */
  private coup: Coup | null = null
  private turned = 0
  private history: readonly BaccaratKind[] = []
  protected msg = ''
  private won = false

  constructor(house: House) {
    super(house)
    this.shoe = newBaccaratShoe(house.below)
  }

  protected paint(pen: Pen, area: FeltArea) {
    const { bets, coup, history, msg, won } = this
    const open = new Set(coup && inOrder(coup).slice(0, this.turned))
    // A third card is not shown before it is turned.
    const side = (cards: readonly Card[]) => ({
      cards: cards.map((card) => (open.has(card) ? card : null)).filter((card, at) => card || at < 2),
      total: baccaratTotal(cards.filter((card) => open.has(card))),
    })
    const picture = coup && { player: side(coup.player), banker: side(coup.banker) }
    return drawBaccaratTable(pen, area, {
      bets: { ...NO_BETS, ...Object.fromEntries(bets) },
      coup: picture,
      history,
      msg,
      won,
    })
  }

  protected room(kind: BaccaratKind, dollars: number): number {
    const [, most] = this.limits
    const room = most - (this.bets.get(kind) ?? 0)
    if (room <= 0) this.house.tell(`This table takes ${formatDollars(most)} a bet at most.`)
    return Math.min(dollars, room)
  }

  protected override begun(): void {
    this.coup = null
    this.msg = ''
  }

  protected outcome(coup: Coup) {
    return { back: [...this.bets].reduce((sum, [kind, dollars]) => sum + baccaratReturn(kind, dollars, coup), 0) }
  }

  protected lasts(coup: Coup): number {
    return inOrder(coup).length * TURN_MS + PAUSE_MS
  }

  protected override follow(coup: Coup, elapsed: number): void {
    const turned = Math.min(inOrder(coup).length, Math.floor(elapsed / TURN_MS) + 1)
    if (turned > this.turned) this.house.sound('card')
    this.turned = turned
  }

  protected ended(coup: Coup, net: number): void {
    const { winner } = coup
    const words = winner === 'tie' ? 'TIE' : `${winner.toUpperCase()} WINS`
    this.turned = inOrder(coup).length
    this.history = [...this.history, winner].slice(-KEPT_WINNERS)
    this.won = net > 0
    this.msg = net > 0 ? `${words}: +${formatDollars(net)}` : net < 0 ? words : `${words}: PUSH`
    this.house.sound(net > 0 ? 'win' : net < 0 ? 'lose' : 'chip')
  }

  private deal(): void {
    const { house } = this
    const [least] = this.limits
    if (this.round || !this.isLaid()) return
    // The minimum applies to the three bets together.
    if (totalOf(this.bets) < least) {
      house.tell(`This table's bets start at ${formatDollars(least)}.`)
      return
    }
    this.begun()
    this.coup = nextCoup(this.shoe, house.below)
    this.turned = 0
    this.begin(this.coup)
  }

  buttons(): readonly Button[] {
    return this.playKeys('Deal', () => this.deal())
  }
}
