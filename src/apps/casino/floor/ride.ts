// The elevator: its doors, the dark between two floors, and the bell.

const SHUT = 0.45
const DARK = 0.8
const LIGHT = 1.2
const DONE = 1.7

export class Elevator {
  /** The floor that the player is riding to; null once the doors are open there. */
  to: number | null = null
  /** How far the doors stand open, 0 to 1. */
  open = 1
  /** How dark the floor is, 0 to 1. */
  fade = 0
  private seconds = 0
  private isThere = false
  private hasRung = false
  private readonly arrive: (floor: number) => void
  private readonly ring: () => void

  constructor(arrive: (floor: number) => void, ring: () => void) {
    this.arrive = arrive
    this.ring = ring
  }

  ride(to: number): void {
    this.to = to
    this.seconds = 0
    this.isThere = false
    this.hasRung = false
  }

  step(seconds: number): void {
    if (this.to === null) {
      this.open = Math.min(1, this.open + 2.5 * seconds)
      this.fade = Math.max(0, this.fade - 3 * seconds)
      return
    }
    this.seconds += seconds
    const t = this.seconds
    if (t < SHUT) this.open = 1 - t / SHUT
    else if (t < DARK) {
      this.open = 0
      this.fade = (t - SHUT) / (DARK - SHUT)
    } else if (!this.isThere) {
      this.isThere = true
      this.fade = 1
      this.arrive(this.to)
    } else if (t < LIGHT) this.fade = 1 - (t - DARK) / (LIGHT - DARK)
    else {
      if (!this.hasRung) this.ring()
      this.hasRung = true
      this.fade = 0
      this.open = Math.min(1, (t - LIGHT) / 0.45)
      if (t > DONE) this.to = null
    }
  }
}
