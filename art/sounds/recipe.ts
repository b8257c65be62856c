import type { Sound } from './synth.ts'

/** How an effect is made, and how loud its loudest moment is in LUFS. */
export type Recipe = readonly [loudest: number, make: () => Sound]
