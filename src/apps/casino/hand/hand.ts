// The drawn hand: where it is, what it holds, how it moves. What it presses and where it lays chips is in `taps.ts`.
import type { Box, Pen } from '../draw/base/pen.ts'
import { drawHandAt, type HandPose } from '../draw/people/hand.ts'
import { drawAtlasSprite, loadHandsAtlas } from '../draw/people/hands.ts'
import type { Hand, Motion } from '../game.ts'
import { formatDollars } from '../rules/money.ts'
import { splitIntoChips } from './chips.ts'

const MOTION_MS: Readonly<Record<Motion, number>> = { press: 150, wave: 520, shake: 560, bop: 150 }
/** How long a shake shows the fist. After that it shows the open palm. */
const FIST_MS = 420
const CARRY_MS = 260
/** How long after the last touch an empty hand goes back to its resting place. Only used on a touch screen. */
const IDLE_MS = 1600

/** What the hand needs from the casino. */
interface Around {
  now(): number
  /** Dollars that are neither in the hand nor laid out. */
  available(): number
  tell(text: string): void
  sound(name: 'chip'): void
}

interface Shown {
  readonly picture: string
  readonly x: number
  readonly y: number
  readonly until: number
}

export class DrawnHand implements Hand {
  pose: HandPose = 'point'
  held: readonly number[] = []
  /** Whether the player uses a finger, and not a mouse. After a tap, the hand glides to the place. */
  touch = false
  /** Whether the hand can be seen. On the floor, it can't. */
  isShown = false
  private x = 160
  private y = 400
  private goal = { x: 160, y: 400 }
  private side: 'l' | 'r' = 'r'
  private movedAt = 0
  private isResting = false
  private motion: { readonly kind: Motion; readonly at: number } | null = null
  private carried: { readonly chips: readonly number[]; readonly until: number } | null = null
  private shown: Shown | null = null
  private readonly around: Around

  constructor(around: Around) {
    this.around = around
  }

  get inHand(): number {
    return this.held.reduce((sum, value) => sum + value, 0)
  }
  get hasArrived(): boolean {
    return Math.abs(this.goal.x - this.x) < 2 && Math.abs(this.goal.y - this.y) < 2
  }

  isOver(place: Box): boolean {
    const { x, y } = this.goal
    return !this.touch && x >= place.x && x < place.x + place.w && y >= place.y && y < place.y + place.h
  }

  takeChip(value: number): void {
    const { tell, sound, available } = this.around
    const left = available()
    if (left + 1e-9 >= value) {
      this.held = [...this.held, value]
      sound('chip')
    } else if (left >= 1) tell(`You have ${formatDollars(Math.floor(left))} more in chips.`)
    else if (this.held.length) tell("That's all your chips, in your hand.")
    else tell('No chips left. The ATM is in the lobby and on every floor.')
  }

  /** Takes up the dollars that a place gave back or did not take. */
  hold(dollars: number): void {
    this.held = splitIntoChips(dollars)
  }

  empty(silent = false): void {
    if (this.held.length && !silent) this.around.sound('chip')
    this.held = []
    this.pose = 'point'
  }

  goTo(x: number, y: number): void {
    this.goal = { x, y }
    this.isResting = false
    this.movedAt = this.around.now()
  }

  jumpTo(x: number, y: number): void {
    this.goTo(x, y)
    this.shown = null
    this.x = x
    this.y = y
  }

  move(kind: Motion, at = this.around.now()): void {
    this.motion = { kind, at }
  }

  carry(dollars: number, x: number, y: number): void {
    this.goTo(x, y)
    this.carried = { chips: splitIntoChips(dollars), until: this.around.now() + CARRY_MS }
  }

  show(picture: string, x: number, y: number, ms = 360): void {
    this.shown = { picture, x: Math.round(x), y: Math.round(y), until: this.around.now() + ms }
  }

  /**
   * Lets the hand rest at the game's lower edge. Only a fingertip shows above the edge, so that the hand hides no
   * words.
   */
  rest(width: number, bottom: number): void {
    this.pose = 'point'
    this.isResting = true
    this.goal = { x: Math.round(Math.max(0.8 * width, width - 30)), y: bottom - 3 }
  }

  /** Shows the hand, empty and coming up from below. */
  enter(width: number, bottom: number): void {
    // If the picture of the hands and buttons could not be loaded before, try again.
    loadHandsAtlas()
    this.empty(true)
    this.motion = null
    this.carried = null
    this.shown = null
    this.isShown = true
    this.rest(width, bottom)
    this.x = this.goal.x
    this.y = this.goal.y + 30
  }

  leave(): void {
    this.empty(true)
    this.isShown = false
  }

  step(seconds: number, width: number, bottom: number): void {
    // The buttons below the picture may have changed their height, so find the resting place again.
    if (this.isResting) this.rest(width, bottom)
    const part = Math.min(1, 16 * seconds)
    this.x = approach(this.x, this.goal.x, part)
    this.y = approach(this.y, this.goal.y, part)
    if (this.x < 0.36 * width) this.side = 'l'
    else if (this.x > 0.64 * width) this.side = 'r'
    if (this.touch && !this.held.length && this.around.now() - this.movedAt > IDLE_MS) this.rest(width, bottom)
  }

  draw(ctx: Pen): void {
    const now = this.around.now()
    if (this.shown && now < this.shown.until) {
      drawAtlasSprite(ctx, this.shown.picture, this.shown.x, this.shown.y)
      return
    }
    const held = this.carried && now < this.carried.until ? this.carried.chips : this.held
    const { dx, dy, pose } = this.moved(now)
    drawHandAt(ctx, this.x + dx, this.y + dy, this.side, pose, held)
  }

  private moved(now: number): { dx: number; dy: number; pose: HandPose } {
    const pose = this.pose === 'hold' ? 'cup' : this.pose
    const still = { dx: 0, dy: 0, pose }
    if (!this.motion) return still
    const { kind, at } = this.motion
    const t = now - at
    if (t < 0 || t >= MOTION_MS[kind]) return still
    if (kind === 'press') return { ...still, dy: 2 }
    if (kind === 'wave') return { dx: Math.round(5 * Math.sin(t / 55)), dy: 0, pose: 'palm' }
    if (kind === 'bop') return { ...still, dy: Math.round(7 * Math.sin((t / 150) * Math.PI)) }
    if (t >= FIST_MS) return { ...still, pose: 'palm' }
    const swing = Math.round(3 * Math.sin(t / 32))
    return { dx: swing, dy: -Math.abs(swing), pose: 'fist' }
  }
}

function approach(from: number, to: number, part: number): number {
  const next = from + (to - from) * part
  return Math.abs(to - next) < 0.4 ? to : next
}
