// How long the frames of a map took.
const SAMPLES = 240

export class Timing {
  frames = 0
  /** Milliseconds. */
  last = 0
  avg = 0
  worst = 0
  samples: number[] = []
  /**
   * In the last frame: how many buildings, trees and figures were in view, and how many cars, people and puffs there
   * were.
   */
  items = 0
  cars = 0
  peds = 0
  puffs = 0

  /**
   * Set this to time each part of a frame. Reading back a pixel then makes the browser finish each part before the next
   * one begins.
   */
  profile = false
  phases: Record<string, number> = {}
  private since = 0

  /** Call this when a frame begins. Each `mark` then notes how long the part before it took. */
  begin(): void {
    this.since = performance.now()
  }

  mark(pen: CanvasRenderingContext2D, phase: string): void {
    if (!this.profile) return
    pen.getImageData(0, 0, 1, 1)
    const now = performance.now()
    this.phases[phase] = Math.round((now - this.since) * 100) / 100
    this.since = now
  }

  add(took: number): void {
    this.avg = this.frames ? 0.95 * this.avg + 0.05 * took : took
    this.frames++
    this.last = took
    this.worst = Math.max(this.worst, took)
    this.samples.push(took)
    if (this.samples.length > SAMPLES) this.samples.shift()
  }
}
