// Counts the steps of a walking person, and the pictures of the walk.
const STRIDE_SECONDS = 0.14
const FRAME_SECONDS = 0.075

export class Stride {
  /** 0 while standing, otherwise 1 and 2 in turn. */
  step = 0
  /** Counts up with each picture of a walk. */
  frame = 0
  private stepT = STRIDE_SECONDS
  private frameT = 0

  /** Returns whether a foot came down. */
  walk(seconds: number): boolean {
    this.frameT += seconds
    if (this.frameT > FRAME_SECONDS) {
      this.frameT = 0
      this.frame++
    }
    this.stepT += seconds
    if (this.stepT <= STRIDE_SECONDS) return false
    this.stepT = 0
    this.step = this.step === 1 ? 2 : 1
    return true
  }

  stand(): void {
    this.step = 0
    this.frame = 0
    this.stepT = STRIDE_SECONDS
    this.frameT = 0
  }
}
