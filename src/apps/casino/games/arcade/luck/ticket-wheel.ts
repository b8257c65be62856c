// The ticket wheel: once a chip is in, the player takes the wheel by its rim and pulls it round. When they let go,
// chance decides where it stops.
import { CABINET_LOOKS } from '../../../draw/arcade/cabinet.ts'
import { drawTicketWheel, type WheelLayout, wheelLayout } from '../../../draw/arcade/fields/wheel-field.ts'
import { TICKET_WHEEL } from '../../../draw/arcade/ticket-wheel.ts'
import type { Box, Pen } from '../../../draw/base/pen.ts'
import type { Stroke } from '../../../game.ts'
import type { Below } from '../../../rules/draws.ts'
import type { Cabinet } from '../cabinet/machine.ts'
import { lastPart, withSample } from '../cabinet/strokes.ts'
import { type Drawn, LuckMachine, type Words } from './luck-machine.ts'

/**
 * A full turn in radians. All wheel angles here are in radians, and `PLACE` is the width of one
 * place.
 */
const TURN = 2 * Math.PI
const PLACES = TICKET_WHEEL.length
const PLACE = TURN / PLACES
const SPIN_MS = 4400
const TOP = Math.max(...TICKET_WHEEL)
/** How far outside its rim the wheel can still be taken, in pixels. */
const REACH = 5
/**
 * A pull's speed is measured over the last part of its trail, for which this is the span handed to
 * `lastPart`.
 */
const DRAG_MS = 90
/**
 * How long the flap leans after a peg has passed. A peg only sounds if it comes more than `CLACK_MS` after the one
 * before.
 */
const LEAN_MS = 70
const CLACK_MS = 28

/**
 * Brings a number into the range from 0 up to, but not including, `by`. The remainder of a
 * negative number is negative in JavaScript, hence the second step: with 12 for `by`, -1 becomes
 * 11.
 */
const turned = (angle: number, by: number) => ((angle % by) + by) % by
/**
 * Turning the wheel clockwise brings places with lower numbers to the flap, so the angle is
 * negated. Rounding picks the place whose middle is nearest: at -2.3 places it is place 2.
 */
export const placeAtFlap = (angle: number): number => turned(Math.round(-angle / PLACE), PLACES)

interface Spin extends Drawn {
  readonly from: number
  readonly to: number
}

/**
 * Chance decides where the wheel stops. `from` is its present angle. `speed`, in radians a second, only decides the
 * direction and the number of turns.
 */
export function spinWheel(from: number, speed: number, below: Below): Spin {
  const place = below(PLACES)
  // The stop is shifted off the middle of the place by up to 2 * 0.13 = 0.26 of its width. This
  // must stay below half a place, or `placeAtFlap` would name a neighbour and the wheel would not
  // show what it pays.
  const target = -place * PLACE + (below(5) - 2) * 0.13 * PLACE
  // A wheel let go at rest, or pulled back very slowly, turns clockwise.
  const way = speed < -0.3 ? -1 : 1
  // Gives three to five full turns. At 7 radians a second it is 3 + 1 = 4, and from 12 on it stays
  // at 5.
  const turns = 3 + Math.min(2, Math.floor(Math.abs(speed) / 6))
  // The way left to the target in the direction of the spin, from 0 to just under a full turn.
  const rest = turned((target - from) * way, TURN)
  // Whole turns don't change where the wheel stops. One more is added if the rest is tiny.
  const far = turns * TURN + rest + (rest < 0.2 ? TURN : 0)
  return { tickets: TICKET_WHEEL[place] ?? 0, ms: SPIN_MS, from, to: from + way * far }
}

const WORDS: Words<Spin> = {
  ready: 'Take the wheel by its rim and pull it round.',
  unplayed: 'the wheel was not spun',
  left: ({ tickets }) => `The ticket wheel stopped on ${tickets}: ${tickets} tickets.`,
  result: ({ tickets }) =>
    tickets === TOP
      ? {
          msg: `The vyk! ${tickets} tickets. A chip spins again.`,
          shout: `The vyk on the ticket wheel: ${tickets} tickets!`,
        }
      : { msg: `${tickets} tickets. A chip spins again.`, shout: `Won ${tickets} tickets on the ticket wheel!` },
}

/**
 * Each different value once, highest first. `face` finds the row to light by its index here, so
 * `ROWS` must keep this order.
 */
const VALUES = [...new Set<number>(TICKET_WHEEL)].sort((a, b) => b - a)
const ROWS = VALUES.map((value) => {
  const places = TICKET_WHEEL.filter((one) => one === value).length
  return [value === TOP ? `${value} VYK` : `${value}`, `${places}`] as const
})

interface Drag {
  /** The pointer's angle around the wheel's middle. */
  readonly at: number
  readonly x: number
  readonly y: number
  /**
   * The angles in the trail are the wheel's own, and `at` in each sample is a time, unlike the
   * `at` above.
   */
  readonly trail: readonly { readonly angle: number; readonly at: number }[]
}

/**
 * A pull turns the wheel directly through `pointer`, and letting go draws a spin, which `step`
 * then plays from its start angle to its end angle. Both go through `turnTo`, so pegs clack in the
 * same way in either case.
 */
export class TicketWheel extends LuckMachine<Spin> {
  readonly look = CABINET_LOOKS.twheel
  override readonly buys = 'a spin'
  override readonly isLit = false
  /** How far the wheel is turned, in radians clockwise. The wheel keeps this angle after the player has left. */
  angle = 0
  private drag: Drag | null = null
  /**
   * Set by `draw`. Until the first picture there is nothing to take hold of, and `pointer` refuses
   * every stroke.
   */
  private layout: WheelLayout | null = null
  private peg = 0
  /**
   * The time of the first knock lies far in the past, so that the flap starts upright.
   */
  private knock: { readonly way: -1 | 1; readonly at: number } = { way: 1, at: -1e9 }

  constructor(cabinet: Cabinet) {
    super(cabinet, WORDS)
  }

  override start(): void {
    this.drag = null
    super.start()
  }

  private turnTo(angle: number): void {
    // The direction has to be read before the old angle is overwritten.
    const way = angle < this.angle ? -1 : 1
    this.angle = angle
    // Pegs stand halfway between the middles of two places, hence the added half: the number
    // changes at 0.5, 1.5 and so on.
    const peg = Math.floor(angle / PLACE + 0.5)
    if (peg === this.peg) return
    this.peg = peg
    const now = this.cabinet.clock()
    if (now - this.knock.at > CLACK_MS) this.cabinet.house.sound('clack')
    // Silent pegs are recorded too. While they follow each other too closely there is no sound,
    // and the clacking returns as the wheel slows.
    this.knock = { way, at: now }
  }

  override step(): void {
    const { phase, drawn, drag } = this
    if (drag) this.cabinet.house.hand.jumpTo(drag.x, drag.y)
    if (phase === 'show' && drawn) {
      const { from, to, ms } = drawn
      // The spin starts fast and slows to a stop: after half the time, 1 - 0.5 ** 3 = 0.875 of the
      // way is done. The limit of 1 keeps the wheel from running past its end.
      this.turnTo(from + (to - from) * (1 - (1 - Math.min(1, this.age / ms)) ** 3))
    }
    super.step()
  }

  pointer({ kind, x, y, at, touch }: Stroke): boolean {
    const { layout, phase, drag } = this
    const { hand, sound } = this.cabinet.house
    // While a spin is shown, the wheel can't be taken.
    if (!layout || phase !== 'ready') return false
    const pointed = Math.atan2(y - layout.cy, x - layout.cx)
    if (!drag) {
      // The distance is only checked when the wheel is taken. After that, the pointer may leave
      // the rim and still turn it.
      if (Math.hypot(x - layout.cx, y - layout.cy) > layout.radius + REACH) return false
      if (kind === 'move' && !touch) hand.pose = 'cup'
      if (kind !== 'down') return false
      sound('tick')
      this.drag = { at: pointed, x, y, trail: [{ angle: this.angle, at }] }
    } else if (kind === 'cancel') {
      // A cancelled pull starts no spin, but the wheel stays as far round as it was pulled.
      this.drag = null
      hand.pose = 'palm'
      return true
    } else {
      // The difference is brought into the half turn to either side, because the pointer's angle
      // jumps from pi to -pi. From 3.1 to -3.1 is then a step of about 0.08 forward, not 6.2 back.
      this.turnTo(this.angle + turned(pointed - drag.at + Math.PI, TURN) - Math.PI)
      this.drag = { at: pointed, x, y, trail: withSample(drag.trail, { angle: this.angle, at }) }
    }
    hand.jumpTo(x, y)
    hand.pose = kind === 'up' ? 'palm' : 'grab'
    if (kind === 'up') this.letGo(this.drag)
    return true
  }

  private letGo({ trail }: Drag): void {
    const { house } = this.cabinet
    const part = lastPart(trail, DRAG_MS)
    const ms = part ? part[1].at - part[0].at : 0
    // Radians a second: 0.5 radians in 50 ms make 10. Without a measurable time the speed is 0,
    // which also avoids a division by zero.
    const speed = part && ms > 0 ? (1000 * (part[1].angle - part[0].angle)) / ms : 0
    this.drag = null
    this.play(() => spinWheel(this.angle, speed, house.below), 'Round it goes.')
    house.sound('doors')
  }

  face() {
    const { phase, drawn, msg, lastText } = this
    return {
      heads: ['TICKETS', 'PLACES'],
      rows: ROWS,
      lit: phase === 'over' && drawn ? VALUES.indexOf(drawn.tickets) : null,
      reads: [
        ['AT THE FLAP', `${TICKET_WHEEL[placeAtFlap(this.angle)]}`],
        ['LAST', lastText],
      ],
      msg,
    } as const
  }

  draw(pen: Pen, field: Box): void {
    const { phase, drawn, knock, angle } = this
    // Kept so that `pointer` measures against the wheel as it was last drawn.
    this.layout = wheelLayout(field)
    const leans = this.cabinet.clock() - knock.at < LEAN_MS
    const won = phase === 'over' && drawn && { won: { tickets: drawn.tickets, age: this.age } }
    drawTicketWheel(pen, this.layout, { angle, knock: leans ? knock.way : 0, ...won })
  }

  override leave(): void {
    this.drag = null
    // Leaving in the middle of a spin puts the wheel at its end, so that it stands on the place
    // that was drawn.
    if (this.phase === 'show' && this.drawn) this.angle = this.drawn.to
    super.leave()
  }
}
