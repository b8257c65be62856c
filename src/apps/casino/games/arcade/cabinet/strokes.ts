// Lets the player pick up a ball and throw it. The ball flies on with the motion of the hand.
import type { Box } from '../../../draw/base/pen.ts'
import type { House, Stroke } from '../../../game.ts'

/** Only this last part of a stroke decides how the ball flies. */
const WINDOW_MS = 70
const LEAST_MS = 12
const LEAST_SPEED = 1.5
const MOST_SAMPLES = 24

type Point = Pick<Stroke, 'x' | 'y' | 'at'>
export interface Fling {
  /** Where and when the ball was let go. */
  readonly last: Point
  /** In pixels of the picture per second. `vy` is negative when the ball flies up. */
  readonly vx: number
  readonly vy: number
  /**
   * The hand's own speed, so that the same motion throws equally far on any screen. 1 means 220 pixels of the page per
   * second.
   */
  readonly speed: number
}

export const isIn = ({ x, y, w, h }: Box, at: { readonly x: number; readonly y: number }): boolean =>
  at.x >= x && at.x < x + w && at.y >= y && at.y < y + h

/**
 * Returns where the last `ms` milliseconds of a trail begin and end. If the whole trail is shorter, returns its first
 * and last sample. Null for an empty trail.
 */
export function lastPart<Sample extends { readonly at: number }>(
  trail: readonly Sample[],
  ms: number,
): readonly [from: Sample, last: Sample] | null {
  const last = trail.at(-1)
  const from = last && (trail.findLast(({ at }) => last.at - at >= ms) ?? trail[0])
  return last && from ? [from, last] : null
}

/**
 * Works out how a stroke throws the ball. Null if the stroke was too short or too slow for a throw. `scale` is the
 * width of one pixel of the picture, in pixels of the page.
 */
export function flingOf(trail: readonly Point[], scale: number): Fling | null {
  const part = lastPart(trail, WINDOW_MS)
  if (!part) return null
  const [from, last] = part
  const ms = last.at - from.at
  if (ms < LEAST_MS) return null
  const vx = (1000 * (last.x - from.x)) / ms
  const vy = (1000 * (last.y - from.y)) / ms
  const speed = (Math.hypot(vx, vy) * scale) / 220
  return speed < LEAST_SPEED ? null : { last, vx, vy, speed }
}

export const withSample = <Sample>(trail: readonly Sample[], sample: Sample): readonly Sample[] =>
  [...trail, sample].slice(-MOST_SAMPLES)

interface Balls {
  /** Called when the player has taken a ball. */
  take(): void
  /** Called when the ball is let go. `fling` is null if that was not a throw up the screen. */
  throw(fling: Fling | null): void
}

/**
 * The ball in the player's hand. It is taken inside a zone, and let go where the finger lifts or leaves the zone at its
 * top.
 */
export class HeldBall {
  /** Where the ball is; null while the hand is empty. */
  at: Point | null = null
  private trail: readonly Point[] = []
  private readonly house: House
  private readonly balls: Balls

  constructor(house: House, balls: Balls) {
    this.house = house
    this.balls = balls
  }

  drop(): void {
    this.at = null
  }

  /** Returns whether the stroke was for the ball. `canTake` says whether there is a ball to take. */
  stroke({ kind, x, y, at, touch }: Stroke, zone: Box, canTake: boolean): boolean {
    const { hand } = this.house
    if (!this.at) {
      if (!canTake || !isIn(zone, { x, y })) return false
      if (kind === 'move' && !touch) hand.pose = 'cup'
      if (kind !== 'down') return false
      this.balls.take()
      this.trail = []
      this.house.sound('tick')
    }
    if (kind === 'cancel') {
      this.trail = []
      this.letGo()
      return true
    }
    this.at = { x, y, at }
    this.trail = withSample(this.trail, this.at)
    hand.jumpTo(x, y)
    hand.pose = 'grab'
    if (kind === 'up' || y < zone.y) this.letGo()
    return true
  }

  private letGo(): void {
    const { house, trail } = this
    this.at = null
    house.hand.pose = 'palm'
    const fling = flingOf(trail, house.scale())
    this.balls.throw(fling && fling.vy < 0 ? fling : null)
  }

  /** Call this with every frame, so that a hand that holds a ball does not go to rest. */
  keep(): void {
    if (this.at) this.house.hand.jumpTo(this.at.x, this.at.y)
  }
}
