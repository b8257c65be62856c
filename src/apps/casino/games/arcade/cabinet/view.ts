// The cabinet around every arcade machine: its clock, the chip that goes in, the tickets that come out.

import { clamp } from '#common/numbers.ts'
import { wantsLessMotion } from '#ui/less-motion.ts'
import { drawCabinet } from '../../../draw/arcade/cabinet.ts'
import { type CabinetFrame, cabinetLayout } from '../../../draw/arcade/cabinet-layout.ts'
import { drawPrizeFlash } from '../../../draw/arcade/lights.ts'
import type { Pen } from '../../../draw/base/pen.ts'
import type { PlayArea } from '../../../draw/games/view.ts'
import { atlasFrameAt } from '../../../draw/people/hands.ts'
import type { House, Spot, Stroke, View } from '../../../game.ts'
import { formatDollars } from '../../../rules/money.ts'
import { type Cabinet, type Machine, PLAY_DOLLARS } from './machine.ts'
import { isIn } from './strokes.ts'

/** The longest time that one frame counts for on the clock, even after a long pause. */
const FRAME_MS_MAX = 100
const FEED_MS = 900
/** At most this many tickets of a strip are seen and heard. */
const SEEN_TICKETS = 6
/**
 * Far enough back that a flash counts as long over. With 0, a clock that starts at 0 would look as
 * if a flash had just begun.
 */
const LONG_AGO = -1e9

interface Strip {
  readonly n: number
  readonly t0: number
}

/**
 * Stands between the house and one machine: a view to the first, a cabinet to the second. The
 * machine measures time with `clock`, which moves only in `draw`.
 */
export class CabinetView<Own extends Machine = Machine> implements View, Cabinet {
  readonly house: House
  readonly machine: Own
  private time = 0
  private lastAt = 0
  private frame: CabinetFrame | null = null
  private strip: Strip | null = null
  /**
   * How many tickets of the current strip have been heard.
   */
  private clicks = 0
  private flashedAt = LONG_AGO
  private said = { msg: '', at: LONG_AGO }

  constructor(house: House, kind: (cabinet: Cabinet) => Own) {
    this.house = house
    // `house` is set before this, so the machine can already use it while it is being made.
    this.machine = kind(this)
  }

  readonly clock = (): number => this.time

  enter(): void {
    // Time spent elsewhere must not count, so the next frame is measured from now. `time` itself
    // is not reset, because the machine's stored times refer to it.
    this.lastAt = this.house.now()
    this.strip = null
    this.flashedAt = LONG_AGO
    this.machine.enter?.()
  }

  pay(tickets: number, shout: string): void {
    const { house } = this
    if (!tickets) {
      house.sound('lose')
      return
    }
    house.giveTickets(tickets)
    this.strip = { n: tickets, t0: this.time }
    // Lets the new strip click from its first ticket on.
    this.clicks = 0
    house.sound(tickets >= 50 ? 'bigwin' : 'win')
    if (tickets >= 100) house.shout(shout)
  }

  flash(): void {
    if (!wantsLessMotion()) this.flashedAt = this.time
    this.house.sound('fanfare')
  }

  /** Returns how much of the ticket strip hangs out, from 0 to 1, and plays the clicks of the tickets that come. */
  private feed({ n, t0 }: Strip): number {
    const shown = clamp((this.time - t0) / FEED_MS, 0, 1)
    const most = Math.min(SEEN_TICKETS, n)
    // The first ticket clicks at once. With 4 tickets, 3 have clicked at 450 ms; the limit stops a
    // fifth at the end. A win of 100 clicks 6 times.
    const due = Math.min(most, Math.floor(shown * most) + 1)
    for (; this.clicks < due; this.clicks++) this.house.sound('ratchet')
    return shown
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { machine } = this
    // After a gap of 3 seconds the clock moves on by only 100 ms, so a stalled page does not use
    // up a game.
    this.time += clamp(now - this.lastAt, 0, FRAME_MS_MAX)
    this.lastAt = now
    this.frame = cabinetLayout(area)
    // Comes before the strip and the face are read, so that a payout made in this step shows in
    // the same frame.
    machine.step()
    const strip = this.strip && { n: this.strip.n, shown: this.feed(this.strip) }
    const lights = machine.isLit && { lights: { speed: strip ? 70 : 110 } }
    const own = machine.face()
    // Show a new message from its first sentence on.
    if (own.msg !== this.said.msg) this.said = { msg: own.msg, at: now }
    const face = { ...own, ...lights, saidAt: this.said.at, strip, wantsCoin: !machine.isBusy }
    drawCabinet(pen, area, this.frame, machine.look, face, now)
    machine.draw(pen, this.frame.play, now)
    drawPrizeFlash(pen, area, this.time - this.flashedAt)
  }

  private dropCoin({ slot }: CabinetFrame): void {
    const { house, machine } = this
    // The busy check comes first, so no dollar is taken while a game is on. If `take` refuses,
    // nothing else happens.
    if (machine.isBusy || !house.take(PLAY_DOLLARS)) return
    const { x, y } = atlasFrameAt('coin-hand', slot)
    house.hand.show('coin-hand', x, y, 420)
    // Tear off the tickets that still hang there.
    this.strip = null
    house.sound('chip')
    machine.start()
  }

  private tearOff(): void {
    this.strip = null
    this.house.sound('card')
  }

  spots(): readonly Spot[] {
    const { frame, machine } = this
    if (!frame) return []
    const { x, y, w } = frame.chute
    // The coin slot stays first. The strip has a spot only while it hangs out, which moves the
    // machine's own spots back by one.
    return [
      { ...frame.coinHit, press: () => this.dropCoin(frame) },
      ...(this.strip
        ? [{ x: x - 4, y: y - 2, w: w + 8, h: 40, pose: 'pinch', press: () => this.tearOff() } as const]
        : []),
      ...(machine.spots?.() ?? []),
    ]
  }

  pointer(stroke: Stroke): void {
    const { house, machine, frame } = this
    // The machine gets every stroke first. The cabinet reacts only to a press that the machine did
    // not use.
    if (machine.pointer?.(stroke) || stroke.kind !== 'down') return
    house.hand.move('press', stroke.at + (stroke.touch ? 120 : 0))
    if (frame && !machine.isBusy && isIn(frame.play, stroke))
      house.tell(`Put a chip in the coin slot to play: ${formatDollars(PLAY_DOLLARS)} ${machine.buys}.`)
  }

  leave(): void {
    this.machine.leave()
  }
}
