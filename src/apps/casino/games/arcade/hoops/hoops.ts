// Velmora Hoops: thirty seconds to throw balls at a hoop, which slides for the last ten.

import { clamp } from '#common/numbers.ts'
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import { drawHoops, type HoopsLayout, hoopsLayout } from '../../../draw/arcade/fields/hoops-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings, Stroke } from '../../../game.ts'
import type { SoundName } from '../../../sound/effects.ts'
import { type Cabinet, type Machine, PLAY_DOLLARS, PUT_A_CHIP, READY_MS } from '../cabinet/machine.ts'
import { startWord } from '../cabinet/start.ts'
import { type Fling, HeldBall } from '../cabinet/strokes.ts'
import { plateRows, rowOf, ticketsFor } from '../cabinet/ticket-table.ts'
import { flyingBall, SHOT_MS } from './flight.ts'
import {
  aimOf,
  FLIGHT_MS,
  GAME_MS,
  HOOPS_TICKETS,
  hoopAt,
  judgeShot,
  type Outcome,
  type Shot,
  SLIDE_FROM,
} from './shots.ts'

/**
 * Runs one game through the phases idle, ready, play and over. `pointer` hands strokes to the held
 * ball, which calls `shoot`. There a throw is judged at once and stored in `thrown` with its time.
 * `step` later counts it as landed, plays its sounds and ends the game, while `draw` works out
 * each ball's place from the same times. Score and calls follow `landed`, so a result stays hidden
 * until its ball reaches the rim. `pointer` and `shoot` need the layout that `draw` stores, so
 * neither works before the first picture.
 */
const ROWS = plateRows(HOOPS_TICKETS)
const CALLS: Readonly<Record<Outcome, string>> = {
  swish: 'SWISH!',
  bank: 'OFF THE BOARD!',
  'rim-in': 'IN!',
  'rim-out': 'OFF THE RIM',
  short: 'SHORT',
  long: 'LONG',
  wide: 'WIDE',
}

interface Thrown {
  readonly shot: Shot
  readonly from: { readonly x: number; readonly y: number }
  /** When the ball was thrown, in milliseconds since the game began. */
  readonly at: number
}

/**
 * A miss makes one sound, a basket one to three. A bank shot worth 3 gives clank, swish and blip,
 * and a swish worth 2 gives just swish.
 */
const soundsOf = ({ outcome, points }: Shot): readonly SoundName[] => {
  if (!points) return [outcome === 'rim-out' || outcome === 'long' ? 'clank' : 'step']
  return [...(outcome === 'swish' ? [] : ['clank' as const]), 'swish', ...(points > 2 ? ['blip' as const] : [])]
}

export class VelmoraHoops implements Machine {
  readonly look = CABINET_LOOKS.hoops
  readonly buys = 'a game'
  private readonly cabinet: Cabinet
  private readonly held: HeldBall
  private phase: 'idle' | 'ready' | 'play' | 'over' = 'idle'
  /** When the game begins. */
  private t0 = 0
  private way: 1 | -1 = 1
  /** Every throw of the game, in order, and how many of them have come down. */
  private thrown: readonly Thrown[] = []
  private landed = 0
  private hasBuzzed = false
  private msg = PUT_A_CHIP
  private layout: HoopsLayout | null = null

  constructor(cabinet: Cabinet) {
    this.cabinet = cabinet
    this.held = new HeldBall(cabinet.house, { take: () => {}, throw: (fling) => this.shoot(fling) })
  }

  get isBusy(): boolean {
    return this.phase === 'ready' || this.phase === 'play'
  }
  /** Milliseconds since the game began; below 0 while the player gets ready. */
  private get time(): number {
    // `reset` puts `t0` `READY_MS` ahead of the clock, so this counts up from `-READY_MS` and
    // reaches 0 when play may begin.
    return this.cabinet.clock() - this.t0
  }
  /**
   * Adds up the first `shots` throws. With `landed` this is the score so far; with the full length
   * it also counts balls in the air.
   */
  private pointsOf(shots: number): number {
    return this.thrown.slice(0, shots).reduce((sum, { shot }) => sum + shot.points, 0)
  }

  private reset(phase: 'idle' | 'ready', msg: string): void {
    this.phase = phase
    this.t0 = this.cabinet.clock() + READY_MS
    this.thrown = []
    this.landed = 0
    this.hasBuzzed = false
    this.msg = msg
  }

  start(): void {
    this.reset('ready', 'Take a ball and shoot. 30 seconds.')
    // Drawn once a game and kept, because `judgeShot` and the `hoopAt` call in `draw` must both
    // slide the hoop to the same side first.
    this.way = this.cabinet.house.below(2) === 0 ? 1 : -1
  }

  pointer(stroke: Stroke): boolean {
    // Strokes are taken in the ready phase too, but `shoot` ignores a ball let go before play
    // begins.
    return this.layout !== null && this.isBusy && this.held.stroke(stroke, this.layout.zone, true)
  }

  private shoot(fling: Fling | null): void {
    const { layout, time, way, cabinet } = this
    // The phase stays at play while the last balls come down, so the time has to be checked as
    // well to refuse throws after `GAME_MS`.
    if (!fling || !layout || this.phase !== 'play' || time > GAME_MS) return
    const { last, vx, vy, speed } = fling
    const { cx, unit, rimY } = layout
    const x = clamp((last.x - cx) / unit, -1, 1)
    // Extends the ball's path to the height of the rim. Let go 100 pixels below it with `vx` 1 and
    // `vy` -4, the ball drifts 1 / -4 * -100 = 25 pixels to the right. Dividing by `unit` turns
    // pixels into places across the court.
    const aim = (last.x + (vx / vy) * (rimY - last.y) - cx) / unit
    // Takes the time of the throw, not of the landing: `judgeShot` adds the flight itself. A
    // basket thrown at 19,400 lands at 20,050 and so counts three.
    const shot = judgeShot(time, aimOf(x, aim), speed, way, cabinet.house.below)
    this.thrown = [...this.thrown, { shot, from: { x: last.x, y: last.y }, at: time }]
    cabinet.house.sound('card')
  }

  step(): void {
    const { time, cabinet, thrown } = this
    const { sound } = cabinet.house
    this.held.keep()
    if (this.phase === 'ready' && time >= 0) {
      this.phase = 'play'
      sound('blip')
    }
    if (this.phase !== 'play') return
    // All balls fly equally long, so they land in the order of `thrown` and the loop can stop at
    // the first one still in the air. It is a loop because several may land between two steps.
    for (let next = thrown[this.landed]; next && time - next.at >= FLIGHT_MS; next = thrown[this.landed]) {
      this.landed++
      for (const name of soundsOf(next.shot)) sound(name)
    }
    if (time >= SLIDE_FROM) this.msg = 'The hoop slides: 3 a basket.'
    if (time < GAME_MS) return
    // With a ball in the air, `step` gets here again and again: one thrown at 29,900 lands at
    // 30,550. The flag keeps the buzzer to one sound.
    if (!this.hasBuzzed) sound('buzzer')
    this.hasBuzzed = true
    // Balls that are in the air still count.
    if (this.landed === thrown.length) this.finish()
  }

  /**
   * Called by `step` when every ball is down, and by `leave` at any moment of a game with a throw
   * in it. It therefore counts all throws and moves `landed` to the end, so that `face` shows the
   * points that were paid.
   */
  private finish(): void {
    const { thrown } = this
    const points = this.pointsOf(thrown.length)
    const made = thrown.filter(({ shot }) => shot.points).length
    const won = ticketsFor(HOOPS_TICKETS, points)
    this.held.drop()
    this.phase = 'over'
    this.landed = thrown.length
    this.msg = `${points} points, ${made} of ${thrown.length} in: ${won} tickets. A chip plays again.`
    this.cabinet.pay(won, `Won ${won} tickets at Velmora Hoops!`)
  }

  private get timeText(): string {
    const { phase, time } = this
    if (phase === 'idle') return '-'
    // Rounds up: at 12,300 ms there are 17.7 seconds left, shown as 18. Before play the time
    // counts as 0, so the display stands at 30.
    return phase === 'over' ? '0' : `${Math.max(0, Math.ceil((GAME_MS - Math.max(0, time)) / 1000))}`
  }

  face() {
    const points = this.pointsOf(this.landed)
    return {
      heads: ['POINTS', 'TICKETS'],
      rows: ROWS,
      lit: this.phase === 'over' ? rowOf(HOOPS_TICKETS, points) : null,
      reads: [
        ['POINTS', `${points}`],
        ['TIME', this.timeText],
      ],
      msg: this.msg,
    } as const
  }

  draw(pen: Pen, field: Box, now: number): void {
    const { phase, time, held, way } = this
    const layout = hoopsLayout(field)
    this.layout = layout
    const offset = phase === 'play' ? hoopAt(Math.min(time, GAME_MS), way) : 0
    const hoop = layout.cx + offset * layout.unit
    // `SHOT_MS` is longer than the flight, so a ball is still drawn for a while after it counts as
    // landed, even when the game is over by then.
    const flying = this.thrown
      .filter(({ at }) => time - at < SHOT_MS)
      .map(({ shot, from, at }) => flyingBall(layout, shot, from, hoop, time - at))
    const down = this.thrown.slice(0, this.landed)
    const last = down.at(-1)
    // The last basket is looked up apart from the last ball: a later miss changes the call, but
    // not the time since the basket.
    const basket = down.findLast(({ shot }) => shot.points)
    const start = this.isBusy && startWord(time)
    const picture = {
      offset,
      isLate: phase === 'play' && time >= SLIDE_FROM,
      sinceBasket: basket ? time - basket.at - FLIGHT_MS : null,
      balls: held.at ? [...flying, { ...held.at, r: 8 }] : flying,
      ...(last && { call: callOf(last.shot, time - last.at - FLIGHT_MS) }),
      ...(start && { start }),
    }
    drawHoops(pen, layout, picture, now)
  }

  /**
   * Must agree with `leave`: the chip's price if nothing was thrown, otherwise tickets for every
   * throw, including balls in the air. After the game it is nothing, because `finish` has paid.
   */
  owed(): Holdings {
    if (!this.isBusy) return { dollars: 0 }
    const { length } = this.thrown
    return length
      ? { dollars: 0, tickets: ticketsFor(HOOPS_TICKETS, this.pointsOf(length)) }
      : { dollars: PLAY_DOLLARS }
  }

  leave(): void {
    const { house } = this.cabinet
    this.held.drop()
    if (!this.isBusy) return
    if (this.thrown.length) {
      // `finish` has to come first, since it sets `landed`, from which the next line counts the
      // points.
      this.finish()
      const points = this.pointsOf(this.landed)
      house.tell(`${points} points at Velmora Hoops: ${ticketsFor(HOOPS_TICKETS, points)} tickets.`)
      return
    }
    house.give(PLAY_DOLLARS)
    this.reset('idle', PUT_A_CHIP)
    house.tell('Your chip is back: no ball was thrown.')
  }
}

const callOf = ({ outcome, points }: Shot, age: number) => ({
  text: points ? `${CALLS[outcome]} ${points}` : CALLS[outcome],
  good: points > 0,
  age,
})
