// Roulette with two zeros, for one player. The winning number is decided when the wheel starts.
import type { Pen } from '../draw/base/pen.ts'
import { drawRouletteTable, ROULETTE_SPIN_MS } from '../draw/games/roulette.ts'
import type { Button, Game } from '../game.ts'
import { formatDollars } from '../rules/money.ts'
import { pocketLabel, ROULETTE_SPOTS, rouletteReturn, spinRoulette, spotKey } from '../rules/roulette.ts'
import { BetTable, resultWords, totalOf } from '../table/bet-table.ts'
import type { FeltArea } from '../table/felt-table.ts'

const KEPT_RESULTS = 24

export const roulette: Game = (house) => {
  const table = new RouletteTable(house)
  return { views: { roulette: table }, owed: () => ({ dollars: table.owed }) }
}

/** Both roulette tables on the floor share this view, so the last numbers and the last bets are the same at both. */
class RouletteTable extends BetTable<string, number> {
  protected readonly felt = 'green'
  protected readonly where = 'roulette'
  /** The last winning numbers, the latest first. */
  private last: readonly number[] = []
  protected msg = 'Take chips from your rack to the layout.'
  private won: number | null = null

  protected paint(pen: Pen, area: FeltArea, now: number) {
    const { bets, round, last, msg, won } = this
    const spin = round && { result: round.result, t0: round.at }
    const cells = drawRouletteTable(pen, area, { bets, spin, last, msg, won }, now)
    return cells.map((cell) => ({ ...cell, what: spotKey(cell.what) }))
  }

  /** The limit applies to all bets of a spin together. Chips that would go over it are refused as a whole. */
  protected room(_: string, dollars: number): number {
    const [, most] = this.limits
    if (totalOf(this.bets) + dollars <= most) return dollars
    this.house.tell(`This table takes ${formatDollars(most)} a spin at most.`)
    return 0
  }

  protected override begun(): void {
    this.msg = ''
    this.won = null
  }

  protected outcome(result: number) {
    const returns = [...this.bets].map(([key, amount]) => {
      const spot = ROULETTE_SPOTS.get(key)
      return spot ? rouletteReturn({ spot, amount }, result) : 0
    })
    return { back: returns.reduce((sum, dollars) => sum + dollars, 0) }
  }

  protected lasts(): number {
    return ROULETTE_SPIN_MS
  }

  protected ended(result: number, net: number, back: number): void {
    this.last = [result, ...this.last].slice(0, KEPT_RESULTS)
    this.won = net
    this.msg = resultWords(pocketLabel(result), net, back)
    this.house.sound(net > 0 ? 'win' : back ? 'chip' : 'lose')
  }

  private spin(): void {
    if (this.round || !this.isLaid()) return
    this.begun()
    this.begin(spinRoulette(this.house.below))
    this.house.sound('doors')
  }

  buttons(): readonly Button[] {
    return this.playKeys('Spin', () => this.spin())
  }
}
