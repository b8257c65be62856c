// The game that the player sits at: its picture, the hand over it, and what a press there does.
import type { Pen } from '../draw/base/pen.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button, Stroke, View } from '../game.ts'
import type { DrawnHand } from '../hand/hand.ts'
import { spotAt, type Taps } from '../hand/taps.ts'

export class Play {
  readonly thing: FloorThing
  readonly view: View
  private readonly hand: DrawnHand
  private readonly taps: Taps
  /** The stroke under way began on a place, which has taken it. */
  private isTapped = false
  /** Places are known once the picture is drawn. */
  private isDrawn = false

  constructor(thing: FloorThing, view: View, hand: DrawnHand, taps: Taps, { w, bottom }: PlayArea) {
    this.thing = thing
    this.view = view
    this.hand = hand
    this.taps = taps
    taps.forget()
    hand.enter(w, bottom)
    view.enter(thing)
  }

  frame(pen: Pen, area: PlayArea, now: number, seconds: number): void {
    this.view.draw(pen, area, now)
    this.isDrawn = true
    this.hand.step(seconds, area.w, area.bottom)
    this.taps.step()
    this.hand.draw(pen)
  }

  /** `back`: the mouse's other button, which puts the chips back. */
  stroke(stroke: Stroke, back: boolean): void {
    if (!this.isDrawn) return
    const { hand, taps, view } = this
    const { kind, x, y, touch } = stroke
    if (back) {
      if (kind === 'down') hand.empty()
      return
    }
    const spot = spotAt(view.spots(), x, y)
    if (kind === 'down') {
      this.isTapped = spot !== undefined || !view.pointer
      if (this.isTapped) {
        taps.press(spot, x, y, touch)
        return
      }
      hand.touch = touch
      if (touch) hand.goTo(x, y)
      else hand.jumpTo(x, y)
      hand.pose = 'point'
    } else if (kind === 'move' && !touch && !this.isTapped) taps.hover(spot, x, y)
    if (!this.isTapped) view.pointer?.(stroke)
    if (kind === 'up') this.isTapped = false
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
