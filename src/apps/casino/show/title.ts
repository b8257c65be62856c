// The title screen. It fades out when the player goes into the casino.
import type { Pen } from '../draw/base/pen.ts'
import type { PlayArea } from '../draw/games/view.ts'
import { drawTitle, type IntroState, loadTitles } from '../draw/show/intro.ts'

const FADE_MS = 420

export class Title {
  private state: IntroState | null = null
  private out = 0

  constructor() {
    void loadTitles()
  }

  /** Starts to fade out. Returns false if the title is already fading. */
  leave(now: number): boolean {
    if (this.out) return false
    this.out = now
    return true
  }

  /** Whether the title has faded out. */
  isOver(now: number): boolean {
    return this.out > 0 && now - this.out >= FADE_MS
  }

  draw(pen: Pen, { w, h }: PlayArea, now: number, canStart: boolean): void {
    this.state = { ...(this.state ?? { t0: now, sparkles: [], lastSpark: now }), out: this.out }
    // `Math.random` is good enough here: it only makes the picture glint.
    drawTitle(pen, w, h, this.state, canStart, now, Math.random)
  }
}
