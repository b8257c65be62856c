// The game that the player sits at: its picture, the hand over it, and what a press there does.
import { wantsLessMotion } from '#ui/less-motion.ts'
import { outline, type Pen } from '../draw/base/pen.ts'
import type { PlayArea } from '../draw/games/view.ts'
import { drawWinnings, winningsLast } from '../draw/show/winnings.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button, Spot, Stroke, View } from '../game.ts'
import type { DrawnHand } from '../hand/hand.ts'
import { SecondTap } from '../hand/second-tap.ts'
import { spotAt, type Taps } from '../hand/taps.ts'

/** Both in pixels of the picture. */
const TAP_MOVES_AT_MOST = 5
const HAND_ABOVE_FINGER = 18

export class Play {
  readonly thing: FloorThing
  readonly view: View
  private readonly hand: DrawnHand
  private readonly taps: Taps
  /**
   * Whether the current stroke began on a spot. The game's `pointer` is not called for such a stroke. Also set for
   * every stroke in a game without `pointer`.
   */
  private isTapped = false
  /**
   * A finger that will press something when it lifts; null otherwise. `slides` is true once the finger has moved too
   * far for a tap.
   */
  private finger: { readonly x: number; readonly y: number; readonly slides: boolean } | null = null
  /** Whether the picture has been drawn. Before that, it is not known where the player can press. */
  private isDrawn = false
  /** The last win, for as long as its chips take to fly to the player's own. */
  private winnings: { readonly dollars: number; readonly at: number } | null = null
  private readonly secondTap = new SecondTap()
  private time = 0

  constructor(thing: FloorThing, view: View, hand: DrawnHand, taps: Taps, { w, bottom }: PlayArea) {
    this.thing = thing
    this.view = view
    this.hand = hand
    this.taps = taps
    taps.forget()
    hand.enter(w, bottom)
    view.enter(thing)
  }

  /** True for a moment after a win, even if the player wants less motion and no chips fly. */
  get isWon(): boolean {
    return this.winnings !== null
  }

  win(dollars: number, at: number): void {
    this.winnings = { dollars, at }
  }

  /** `chipsAt` is where won chips fly to: the x of the player's chips in the strip above the picture. */
  frame(pen: Pen, area: PlayArea, now: number, seconds: number, chipsAt = area.w): void {
    this.view.draw(pen, area, now)
    this.isDrawn = true
    this.time = now
    const { winnings } = this
    if (winnings) {
      const age = now - winnings.at
      if (age > winningsLast(winnings.dollars)) this.winnings = null
      else if (!wantsLessMotion()) drawWinnings(pen, area, winnings.dollars, age, chipsAt)
    }
    const aimed = this.finger?.slides && spotAt(this.view.spots(), this.finger.x, this.finger.y - HAND_ABOVE_FINGER)
    if (aimed) outline(pen, '#ffe7a0', aimed)
    this.hand.step(seconds, area.w, area.bottom)
    this.taps.step()
    this.hand.draw(pen)
  }

  /** `back` is true for the right mouse button, which puts the chips in the hand back into the rack. */
  stroke(stroke: Stroke, back: boolean): void {
    if (!this.isDrawn) return
    const { hand, taps, view } = this
    const { kind, x, y, touch } = stroke
    if (back) {
      if (kind === 'down') hand.empty()
      return
    }
    if (this.finger) {
      this.aim(stroke, this.finger)
      return
    }
    const spot = spotAt(view.spots(), x, y)
    if (kind === 'down') {
      this.isTapped = spot !== undefined || !view.pointer
      if (this.isTapped && touch) {
        this.finger = { x, y, slides: false }
        hand.touch = true
        hand.goTo(x, y)
        return
      }
      if (this.isTapped) {
        this.press(spot, x, y, false)
        return
      }
      hand.touch = touch
      if (touch) hand.goTo(x, y)
      else hand.jumpTo(x, y)
      hand.pose = 'point'
    } else if (kind === 'move' && !touch && !this.isTapped) taps.hover(spot, x, y)
    if (!this.isTapped) view.pointer?.(stroke)
    if (kind === 'up' || kind === 'cancel') this.isTapped = false
  }

  /**
   * Keeps the hand above a sliding finger, because the finger hides what is under it. When the finger lifts, the hand
   * presses what the hand is over.
   */
  private aim({ kind, x, y }: Stroke, from: { x: number; y: number; slides: boolean }): void {
    const slides = from.slides || Math.hypot(x - from.x, y - from.y) > TAP_MOVES_AT_MOST
    const above = y - (slides ? HAND_ABOVE_FINGER : 0)
    if (kind === 'move') {
      if (slides) this.hand.jumpTo(x, above)
      this.finger = slides ? { x, y, slides } : from
      return
    }
    this.finger = null
    this.isTapped = false
    if (kind !== 'cancel') this.press(spotAt(this.view.spots(), x, above), x, above, true)
  }

  private press(spot: Spot | undefined, x: number, y: number, touch: boolean): void {
    if (!spot?.press || spot.id === undefined || this.isMeant(spot.id)) this.taps.press(spot, x, y, touch)
  }

  /** Returns false for the second half of a double tap that would hit something new. */
  private isMeant(what: string): boolean {
    const keys = this.buttons().map(({ label }) => label)
    const places = this.view.spots().flatMap(({ id }) => id ?? [])
    return this.secondTap.isMeant(what, [...keys, ...places], this.time)
  }

  /**
   * Presses a key below the picture, unless the key is off, its label has changed since the player saw it, or `isMeant`
   * says no.
   */
  pressKey(at: number, label: string): void {
    // The hand may still be on its way to lay a chip. Finish that now, so that the chip counts.
    this.taps.hurry()
    const key = this.buttons()[at]
    if (key?.label === label && !key.off && this.isMeant(label)) key.press()
  }

  buttons(): readonly Button[] {
    return this.view.buttons?.() ?? []
  }

  leave(): void {
    this.taps.forget()
    this.hand.leave()
    this.view.leave()
  }
}
