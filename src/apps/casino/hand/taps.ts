// Lets the hand press the places in a game's picture, and lay and take chips there. A mouse acts at once. After a tap
// with a finger, the hand glides to the place first.
import type { Spot } from '../game.ts'
import type { DrawnHand } from './hand.ts'

const GLIDE_MS = 90
/** If the hand has not arrived after `GLIDE_MS`, a tap waits at most this much longer. */
const PATIENCE_MS = 260
/** How long a button is drawn pushed in after a press. */
const DOWN_MS = 170

export const spotAt = (spots: readonly Spot[], x: number, y: number): Spot | undefined =>
  spots.find((spot) => x >= spot.x && x < spot.x + spot.w && y >= spot.y && y < spot.y + spot.h)

export class Taps {
  private waiting: { readonly at: number; readonly run: () => void } | null = null
  private down: { readonly id: string; readonly until: number } | null = null
  private readonly hand: DrawnHand
  private readonly now: () => number

  constructor(hand: DrawnHand, now: () => number) {
    this.hand = hand
    this.now = now
  }

  pressed(): string | null {
    return this.down && this.now() < this.down.until ? this.down.id : null
  }

  forget(): void {
    this.waiting = null
    this.down = null
  }

  /** Call this when the mouse moves over the picture. */
  hover(spot: Spot | undefined, x: number, y: number): void {
    const { hand } = this
    hand.touch = false
    hand.goTo(x, y)
    hand.pose = spot?.pose ?? (spot?.on && spot.take && !hand.held.length ? 'grab' : 'point')
  }

  press(spot: Spot | undefined, x: number, y: number, touch: boolean): void {
    const { hand } = this
    hand.touch = touch
    const run = () => this.act(spot)
    // First do what is still waiting, so that a finger that is quicker than the hand loses no press.
    this.hurry()
    if (!touch) {
      hand.jumpTo(x, y)
      run()
      return
    }
    if (spot?.press) {
      const { x: u, y: v, w, h } = spot.cap ?? spot
      hand.goTo(u + w / 2, v + h / 2 + 1)
    } else hand.goTo(x, y)
    this.waiting = { at: this.now() + GLIDE_MS, run }
  }

  /** Call this with every frame. */
  step(): void {
    const { waiting } = this
    const late = waiting ? this.now() - waiting.at : -1
    if (!waiting || late < 0 || (late < PATIENCE_MS && !this.hand.hasArrived)) return
    this.hurry()
  }

  /** Does at once what the hand is still on its way to do. */
  hurry(): void {
    const { waiting } = this
    this.waiting = null
    waiting?.run()
  }

  private act(spot: Spot | undefined): void {
    const { hand } = this
    hand.pose = spot?.pose ?? 'point'
    if (spot?.press) {
      if (spot.id !== undefined) this.down = { id: spot.id, until: this.now() + DOWN_MS }
      hand.move('press')
      spot.press()
    } else if (spot?.place && hand.held.length) {
      const offered = hand.inHand
      const taken = spot.place(offered)
      if (taken > 0) hand.hold(offered - taken)
    } else if (spot?.take) hand.hold(spot.take())
  }
}
