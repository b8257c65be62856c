// Bug Bop: thirty seconds to bop the bugs that look out of nine holes, but not the pup of the vyk, the casino's animal.

import { counted } from '#common/texts/numbers.ts'
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import type { Critter } from '../../../draw/arcade/critters.ts'
import { bopGrid, drawBopField } from '../../../draw/arcade/fields/bop-field.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Holdings, Stroke } from '../../../game.ts'
import { type Cabinet, type Machine, PLAY_DOLLARS, PUT_A_CHIP, READY_MS } from '../cabinet/machine.ts'
import { startWord } from '../cabinet/start.ts'
import { isIn } from '../cabinet/strokes.ts'
import { plateRows, rowOf, ticketsFor } from '../cabinet/ticket-table.ts'
import { BOP_TICKETS, drawPops, GAME_MS, POP_POINTS, type Pop, scoreOf } from './pops.ts'

const ROWS = plateRows(BOP_TICKETS)
const TASK = 'Bop the bugs. Not the vyk pup.'
/**
 * The pup's points are negative, so the sign is turned for the text: -20 reads "20 off".
 */
const SAID: Readonly<Record<Critter, string>> = {
  bug: TASK,
  gold: `A gold one! ${POP_POINTS.gold}.`,
  vyk: `Not the vyk pup! ${-POP_POINTS.vyk} off.`,
}
/**
 * How long a critter takes to come up, and also to go down if nobody bops it.
 */
const RISE_MS = 110
/** A critter that was bopped stays for a moment, then sinks. */
const STAY_MS = 240
const SINK_MS = 140
const MARK_MS = 700

/**
 * `start` moves the phase to ready, `step` to play and `finish` to over. `leave` goes through
 * `finish` if the player has swung, or back to idle if not. Pictures and score are worked out from
 * `pops`, `bopped` and the clock, so no critter has a state of its own to keep in step.
 */
export class BugBop implements Machine {
  readonly look = CABINET_LOOKS.bop
  readonly buys = 'a game'
  private readonly cabinet: Cabinet
  private phase: 'idle' | 'ready' | 'play' | 'over' = 'idle'
  private pops: readonly Pop[] = []
  /** When the game begins. */
  private t0 = 0
  /** When each critter was bopped, in the game's time. */
  private bopped: ReadonlyMap<Pop, number> = new Map()
  /**
   * How many pops have had their tick so far.
   */
  private heard = 0
  /**
   * Counts misses too. Above 0, the chip is used up and leaving pays tickets instead of giving it
   * back.
   */
  private swings = 0
  private msg = PUT_A_CHIP
  /**
   * Where the field was last drawn. `pointer` needs it, and ignores strokes until the first
   * drawing.
   */
  private field: Box | null = null

  constructor(cabinet: Cabinet) {
    this.cabinet = cabinet
  }

  get isBusy(): boolean {
    return this.phase === 'ready' || this.phase === 'play'
  }
  /** Milliseconds since the game began; below 0 while the player gets ready. */
  private get time(): number {
    return this.cabinet.clock() - this.t0
  }
  private get score(): number {
    return scoreOf(this.bopped.keys())
  }

  /**
   * Sets the start 1400 ms ahead, so `time` begins at -1400. The phase and the message are left to
   * the caller.
   */
  private reset(pops: readonly Pop[]): void {
    this.pops = pops
    this.t0 = this.cabinet.clock() + READY_MS
    this.bopped = new Map()
    this.heard = 0
    this.swings = 0
  }

  start(): void {
    this.reset(drawPops(this.cabinet.house.below))
    this.phase = 'ready'
    this.msg = TASK
  }

  step(): void {
    const { time, cabinet } = this
    const { sound } = cabinet.house
    if (this.phase === 'ready' && time >= 0) {
      this.phase = 'play'
      sound('blip')
    }
    if (this.phase !== 'play') return
    // Pops are in order of time, so a count is enough to know which are new. A slow frame that
    // passes two of them plays two ticks.
    for (const up = this.pops.filter(({ at }) => at <= time).length; this.heard < up; this.heard++) sound('tick')
    if (time < GAME_MS) return
    sound('buzzer')
    this.finish()
  }

  pointer({ kind, x, y, at, touch }: Stroke): boolean {
    const { field, phase } = this
    // A stroke that is turned down here goes back to the cabinet, which may then ask for a chip.
    if (phase !== 'play' || !field || !isIn(field, { x, y })) return false
    const { hand } = this.cabinet.house
    hand.pose = 'fist'
    if (kind !== 'down') return true
    hand.move('bop', at + (touch ? 90 : 0))
    const grid = bopGrid(field)
    // Holes are numbered from 0, row by row with three in each: column 2 of row 1 is hole 5.
    if (isIn(grid, { x, y })) this.swing(Math.floor((x - grid.x) / grid.cw) + 3 * Math.floor((y - grid.y) / grid.ch))
    return true
  }

  private swing(hole: number): void {
    const { time, bopped } = this
    const { sound } = this.cabinet.house
    this.swings++
    sound('bop')
    // A critter can be hit from the moment it starts to rise until just before it is gone: a gold
    // one that comes at 5000 for 620 ms, from 5000 to below 5620.
    const isUp = (pop: Pop) => pop.hole === hole && time >= pop.at && time < pop.at + pop.up
    const hit = this.pops.find((pop) => isUp(pop) && !bopped.has(pop))
    if (!hit) return
    this.bopped = new Map([...bopped, [hit, time]])
    this.msg = SAID[hit.kind]
    sound(hit.kind === 'vyk' ? 'oops' : 'squeak')
    if (hit.kind === 'gold') sound('blip')
  }

  private finish(): void {
    const { score } = this
    const won = ticketsFor(BOP_TICKETS, score)
    // From here on `isBusy` is false, so `owed` no longer counts the tickets that are paid below.
    this.phase = 'over'
    this.msg = `${counted(score, 'point')}: ${won} tickets. A chip plays again.`
    this.cabinet.pay(won, `Won ${won} tickets at Bug Bop!`)
  }

  /** The seconds left; "-" while there is no game to show. */
  private get timeText(): string {
    const { phase, time } = this
    if (phase === 'idle') return '-'
    if (phase === 'over') return '0'
    // Stays at 30 while the player gets ready, and rounds up, so 1 shows until the last moment.
    return `${Math.ceil((GAME_MS - Math.max(0, time)) / 1000)}`
  }

  face() {
    const { phase, score, timeText, msg } = this
    return {
      heads: ['SCORE', 'TICKETS'],
      rows: ROWS,
      lit: phase === 'over' ? rowOf(BOP_TICKETS, score) : null,
      reads: [
        ['SCORE', `${score}`],
        ['TIME', timeText],
      ],
      msg,
    } as const
  }

  private critters() {
    const { phase, time, bopped } = this
    const hit = [...bopped].flatMap(([{ hole, kind }, at]) => {
      const age = time - at
      // Fully out for 240 ms after the hit, then sinking for 140: at an age of 310 it is half out,
      // and at 380 it is gone.
      const out = Math.min(1, 1 - (age - STAY_MS) / SINK_MS)
      return out > 0 ? [{ hole, kind, out, hit: true, age }] : []
    })
    // When the game is over, bopped critters may finish sinking, but no others are shown.
    if (phase !== 'play') return hit
    const up = this.pops.flatMap((pop) => {
      const { at, hole, kind } = pop
      // The smallest value wins: rising, fully out or going down. A gold one that comes at 5000
      // for 620 ms is half out at 5055 and again at 5565. Outside its time the value is 0 or less,
      // and it is left out.
      const out = Math.min(1, (time - at) / RISE_MS, (at + pop.up - time) / RISE_MS)
      return out > 0 && !bopped.has(pop) ? [{ hole, kind, out, hit: false, age: 0 }] : []
    })
    return [...up, ...hit]
  }

  draw(pen: Pen, field: Box, now: number): void {
    const { time, bopped, isBusy } = this
    this.field = field
    const marks = [...bopped].map(([{ hole, kind }, at]) => ({ hole, points: POP_POINTS[kind], age: time - at }))
    // The check matters after a chip was given back: `t0` was set ahead again, and an idle machine
    // would otherwise say READY.
    const banner = isBusy && startWord(time)
    const picture = {
      critters: this.critters(),
      marks: marks.filter(({ age }) => age < MARK_MS),
      ...(banner && { banner }),
    }
    drawBopField(pen, bopGrid(field), picture, now)
  }

  /**
   * Must agree with what `leave` pays.
   */
  owed(): Holdings {
    if (!this.isBusy) return { dollars: 0 }
    return this.swings ? { dollars: 0, tickets: ticketsFor(BOP_TICKETS, this.score) } : { dollars: PLAY_DOLLARS }
  }

  leave(): void {
    const { house } = this.cabinet
    if (!this.isBusy) return
    if (this.swings) {
      this.finish()
      // `finish` keeps `bopped`, so the score is still the one that was paid.
      house.tell(`${counted(this.score, 'point')} at Bug Bop: ${ticketsFor(BOP_TICKETS, this.score)} tickets.`)
      return
    }
    house.give(PLAY_DOLLARS)
    this.reset([])
    this.phase = 'idle'
    this.msg = PUT_A_CHIP
    house.tell('Your chip is back: the game had not begun.')
  }
}
