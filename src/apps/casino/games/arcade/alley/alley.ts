// Vyk Alley: six balls, rolled up a lane into the cups of a face. It is the face of the vyk, the casino's animal.

import { clamp } from '#common/numbers.ts'
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import {
  type AlleyGeometry,
  alleyGeometry,
  drawAlleyField,
  laneToScreen,
  screenToLane,
} from '../../../draw/arcade/fields/alley-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings, Stroke } from '../../../game.ts'
import { type Cabinet, type Machine, PLAY_DOLLARS, PUT_A_CHIP } from '../cabinet/machine.ts'
import { type Fling, HeldBall } from '../cabinet/strokes.ts'
import { plateRows, rowOf, ticketsFor } from '../cabinet/ticket-table.ts'
import { type Ball, ballAt, rattleMs } from './ball.ts'
import { ALLEY_TICKETS, BALLS, cupPoints, GUTTER, LANE, RAIL, rollBall, TOP_SCORE } from './rolls.ts'

const ROWS = plateRows(ALLEY_TICKETS, TOP_SCORE)

/**
 * `step` changes both flags in place and later removes the ball by identity. The flags make the
 * count and the clank happen once, though `step` looks at the same ball in many frames.
 */
interface Rolling extends Ball {
  /** Whether the cup of this ball has been counted. */
  isCounted: boolean
  hasRattled: boolean
}

const scoreOf = (sunk: readonly string[]) => sunk.reduce((sum, cup) => sum + cupPoints(cup), 0)

function said(cup: string): string {
  if (cup === 'nose') return `On the nose! ${cupPoints(cup)}.`
  return cup === GUTTER ? `In the gutter: ${cupPoints(cup)}.` : `${cupPoints(cup)}.`
}

/**
 * A ball goes from `left` into the hand, then into `balls` and, once counted, into `sunk`; one
 * without a cup goes back to `left`. A counted ball stays in `balls` too until it has finished
 * sinking.
 */
export class VykAlley implements Machine {
  readonly look = CABINET_LOOKS.alley
  readonly buys = 'a game'
  private readonly cabinet: Cabinet
  private readonly held: HeldBall
  private phase: 'idle' | 'play' | 'over' = 'idle'
  /** Balls in the rack. */
  private left = 0
  /** The cups of the balls that have been counted. */
  private sunk: readonly string[] = []
  private balls: readonly Rolling[] = []
  private scoredAt = 0
  private msg = PUT_A_CHIP
  /**
   * Set by `draw`. Until the first picture, strokes are ignored and no ball moves on.
   */
  private geometry: AlleyGeometry | null = null

  constructor(cabinet: Cabinet) {
    this.cabinet = cabinet
    this.held = new HeldBall(cabinet.house, {
      take: () => {
        this.left--
      },
      throw: (fling) => this.roll(fling),
    })
  }

  get isBusy(): boolean {
    return this.phase === 'play'
  }

  private reset(phase: 'idle' | 'play', msg: string): void {
    this.phase = phase
    this.left = phase === 'play' ? BALLS : 0
    this.sunk = []
    this.balls = []
    this.msg = msg
  }

  start(): void {
    this.reset('play', 'Take a ball and roll it up the lane.')
    this.cabinet.house.sound('roll')
  }

  pointer(stroke: Stroke): boolean {
    if (!this.geometry || !this.isBusy) return false
    return this.held.stroke(stroke, this.geometry.zone, this.left > 0)
  }

  /**
   * The ball has already left the rack, so a stroke that gives no throw must put it back.
   */
  private roll(fling: Fling | null): void {
    const { cabinet, geometry } = this
    if (!fling || !geometry) {
      this.left++
      return
    }
    const { last, vx, vy, speed } = fling
    const { cx, footY, rampY, farHW, nearHW } = geometry
    // A ball that is let go beyond the foul line counts as let go on the line.
    const seen = clamp((footY - last.y) / (footY - rampY), 0, laneToScreen(0.3))
    const from = screenToLane(seen) * LANE
    // Sideways place as a share of the lane's half width at this height: 0 is the middle. With
    // half widths of 60 near and 40 far, halfway up it is 50, so 25 pixels to the right gives 0.5.
    const u = clamp((last.x - cx) / (nearHW + (farHW - nearHW) * seen), -RAIL, RAIL)
    // Where the stroke points to at the far end of the lane.
    const aim = (last.x + (vx / vy) * (rampY - last.y) - cx) / farHW
    // Sideways drift per unit of depth. From u 0.2 at depth 1 to aim 0.8 at depth 4 it is 0.6 / 3
    // = 0.2. `rollBall` gets the line's start at depth 0, here 0.2 - 0.2 * 1 = 0.
    const slope = clamp((aim - u) / (LANE - from), -1.2, 1.2)
    // The roll is settled here, at the throw; later frames just play it. That is why `ending` can
    // name the cup of a ball still on its way.
    this.balls = [
      ...this.balls,
      {
        roll: rollBall(u - slope * from, slope, speed, cabinet.house.below),
        from,
        t0: cabinet.clock(),
        laneMs: clamp(4200 / speed, 300, 1000) * (1 - from / LANE),
        isCounted: false,
        hasRattled: false,
      },
    ]
    cabinet.house.sound('roll')
  }

  private count(ball: Rolling, cup: string): void {
    const { house, clock } = this.cabinet
    ball.isCounted = true
    this.sunk = [...this.sunk, cup]
    this.scoredAt = clock()
    this.msg = said(cup)
    house.sound('thunk')
    if (cupPoints(cup) >= 50) house.sound('blip')
  }

  step(): void {
    const { geometry, cabinet } = this
    this.held.keep()
    if (!geometry) return
    // Removing a ball replaces `this.balls`, while the loop goes on over the array it began with.
    for (const ball of this.balls) {
      const ms = cabinet.clock() - ball.t0
      if (ball.roll.how === 'rattle' && !ball.hasRattled && ms >= rattleMs(ball)) {
        ball.hasRattled = true
        cabinet.house.sound('clank')
      }
      const { isSinking, isDone } = ballAt(geometry, ball, ms)
      // Must come before the removal: after a long frame a ball can be sinking and done at once,
      // and would otherwise vanish uncounted.
      if (isSinking && !ball.isCounted && ball.roll.cup) this.count(ball, ball.roll.cup)
      if (!isDone) continue
      this.balls = this.balls.filter((one) => one !== ball)
      if (ball.roll.cup) continue
      this.left++
      this.msg = 'Not hard enough: it came back. Roll it again.'
    }
    // The sixth cup is counted when its ball starts to sink, so this also waits until that ball is
    // gone.
    if (this.isBusy && this.sunk.length === BALLS && !this.balls.length) this.finish()
  }

  private finish(): void {
    const score = scoreOf(this.sunk)
    const won = ticketsFor(ALLEY_TICKETS, score)
    // Ends `isBusy`, so `owed` no longer lists the tickets that are paid below.
    this.phase = 'over'
    this.left = 0
    this.msg = `${score} points: ${won} tickets. A chip plays again.`
    const isBest = score === TOP_SCORE
    this.cabinet.pay(won, isBest ? `Six on the nose at Vyk Alley: ${won} tickets!` : `Won ${won} tickets at Vyk Alley!`)
  }

  face() {
    const { phase, sunk, msg } = this
    const score = scoreOf(sunk)
    // The ball now being played: with two counted it is 3. The limit keeps it at 6 while the last
    // one sinks.
    const ball = Math.min(BALLS, sunk.length + (this.isBusy ? 1 : 0))
    return {
      heads: ['SCORE', 'TICKETS'],
      rows: ROWS,
      lit: phase === 'over' ? rowOf(ALLEY_TICKETS, score) : null,
      reads: [
        ['SCORE', `${score}`],
        ['BALL', phase === 'idle' ? '-' : `${ball} OF ${BALLS}`],
      ],
      msg,
    } as const
  }

  draw(pen: Pen, field: Box): void {
    const { left, sunk, held, cabinet } = this
    const now = cabinet.clock()
    const geometry = alleyGeometry(field)
    this.geometry = geometry
    const cup = sunk.at(-1)
    const rolling = this.balls.map((ball) => ballAt(geometry, ball, now - ball.t0))
    drawAlleyField(pen, geometry, {
      left,
      sunk,
      rolling: held.at ? [...rolling, { ...held.at, r: 6, onLane: false }] : rolling,
      ...(cup && { scored: { cup, points: cupPoints(cup), age: now - this.scoredAt } }),
    })
  }

  /** Where all balls end that don't come back, including those that are still rolling. */
  private get ending(): readonly string[] {
    // Counted balls are skipped, because their cup is already in `sunk`.
    return [...this.sunk, ...this.balls.flatMap(({ isCounted, roll }) => (isCounted || !roll.cup ? [] : [roll.cup]))]
  }

  owed(): Holdings {
    if (!this.isBusy) return { dollars: 0 }
    const { ending } = this
    // The first ball sure of a cup turns the debt from the chip into tickets. A ball that will
    // come back leaves the chip owed.
    return ending.length
      ? { dollars: 0, tickets: ticketsFor(ALLEY_TICKETS, scoreOf(ending)) }
      : { dollars: PLAY_DOLLARS }
  }

  leave(): void {
    const { house } = this.cabinet
    this.held.drop()
    if (!this.isBusy) return
    const { ending } = this
    this.balls = []
    if (ending.length) {
      // `finish` scores `sunk`, so balls still rolling must be entered first. They pay as if they
      // had arrived.
      this.sunk = ending
      this.finish()
      const score = scoreOf(ending)
      house.tell(`${score} points at Vyk Alley: ${ticketsFor(ALLEY_TICKETS, score)} tickets.`)
    } else {
      house.give(PLAY_DOLLARS)
      this.reset('idle', PUT_A_CHIP)
      house.tell('Your chip is back: no ball was rolled.')
    }
  }
}
