// The money wheel: the player bets on the symbol at which the wheel will stop.
import type { Pen } from '../draw/base/pen.ts'
import { drawMoneyWheel, WHEEL_SPIN_MS, wheelAngle } from '../draw/games/wheel.ts'
import type { Button, Game } from '../game.ts'
import { spinMoneyWheel, WHEEL_SEGMENTS, type WheelSymbol, wheelLabel, wheelReturn } from '../rules/money-wheel.ts'
import { BetTable, resultWords } from '../table/bet-table.ts'
import type { FeltArea } from '../table/felt-table.ts'

/**
 * Lets the player bet on symbols and turns a wheel to a segment that is drawn at the press of the
 * button. While a round is on, `angle` follows its elapsed time and `follow` plays a tick for
 * about each `TICK_MS` milliseconds. `outcome` then adds up what the bets give back, and `ended`
 * stores the segment, so that the wheel stays there until the next spin.
 */
const TICK_MS = 140
/** How long the wheel ticks. After that, it is nearly still. */
const SILENT_MS = 0.9 * WHEEL_SPIN_MS

export const moneyWheel: Game = (house) => {
  const wheel = new MoneyWheel(house)
  return {
    views: { wheel },
    owed: () => ({ dollars: wheel.owed }),
    // The same angle goes to the table's picture and to this one, so both show the wheel in one
    // position.
    outside: (now) => ({ wheelAngle: wheel.angle(now) }),
  }
}

class MoneyWheel extends BetTable<WheelSymbol, number> {
  protected readonly felt = 'plum'
  protected readonly where = 'the money wheel'
  /** The segment at which the wheel last stopped; null before the first spin. */
  private at: number | null = null
  private ticks = 0
  protected msg = 'Put chips where you think it stops.'
  private won: number | null = null

  angle(now: number): number {
    const { round, at } = this
    if (round) return wheelAngle(round.result, now - round.at)
    // A resting wheel has the angle of a finished spin, so it does not jump when the round ends.
    return at === null ? 0 : wheelAngle(at, WHEEL_SPIN_MS)
  }

  protected paint(pen: Pen, area: FeltArea, now: number) {
    const { bets, round, at, msg, won } = this
    // During a spin, `at` still names the previous segment; `turns` tells the picture that the
    // wheel is moving.
    const winner = at === null ? null : (WHEEL_SEGMENTS[at] ?? null)
    return drawMoneyWheel(pen, area, { bets, angle: this.angle(now), turns: round !== null, winner, msg, won })
  }

  /** The wheel takes bets of any size. */
  protected room(_: WheelSymbol, dollars: number): number {
    return dollars
  }

  protected override begun(): void {
    this.msg = ''
    this.won = null
  }

  protected outcome(segment: number) {
    // Losing bets are part of the sum and add 0. With $10 each on "1" and "2", a stop at a one
    // gives back $20.
    return { back: [...this.bets].reduce((sum, [symbol, dollars]) => sum + wheelReturn(symbol, dollars, segment), 0) }
  }

  protected lasts(): number {
    return WHEEL_SPIN_MS
  }

  protected override follow(_: number, elapsed: number): void {
    // At 300 ms this is 2. The cap stops the count at `SILENT_MS`, and a late frame that skips
    // several ticks plays one sound.
    const ticks = Math.floor(Math.min(elapsed, SILENT_MS) / TICK_MS)
    if (ticks > this.ticks) this.house.sound('tick')
    this.ticks = ticks
  }

  protected ended(segment: number, net: number, back: number): void {
    this.at = segment
    this.won = net
    this.msg = resultWords(wheelLabel(WHEEL_SEGMENTS[segment] ?? 1), net, back)
    this.house.sound(net > 0 ? 'win' : 'lose')
  }

  private spin(): void {
    // A second press during a spin must not draw another segment.
    if (this.round || !this.isLaid()) return
    this.begun()
    this.ticks = 0
    this.begin(spinMoneyWheel(this.house.below))
    this.house.sound('doors')
  }

  buttons(): readonly Button[] {
    return this.playKeys('Spin', () => this.spin())
  }
}
