// How the songs are written down.

/** A bar's harmony: the bass note, and the chord above it. */
export interface Harmony {
  readonly root: number
  readonly chord: readonly number[]
}

/** The notes of a bar's melody, each with the eighth that it starts on, and how many eighths it lasts. */
export type Tune = readonly (readonly [eighth: number, note: number, eighths: number])[]

/** Where the second eighth of a beat falls, as a share of the beat. */
const SWING = 0.62

/** Seconds from the bar's start to an eighth. */
export const swingTime = (eighth: number, beat: number): number =>
  Math.floor(eighth / 2) * beat + (eighth % 2 ? SWING * beat : 0)
