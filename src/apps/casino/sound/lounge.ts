// "lounge", the song of all floors except the arcade: a slow swing in F.
import type { Sound, Timbre } from './instruments.ts'
import { type Harmony, swingTime, type Tune } from './score.ts'

export const LOUNGE_BEAT = 60 / 116

const F: Harmony = { root: 41, chord: [52, 55, 57, 60] }
const F_HOME: Harmony = { root: 41, chord: [55, 57, 60, 62] }
const D: Harmony = { root: 38, chord: [54, 57, 60, 64] }
const G_MINOR: Harmony = { root: 43, chord: [53, 57, 58, 62] }
const G: Harmony = { root: 43, chord: [53, 57, 59, 64] }
const A: Harmony = { root: 45, chord: [52, 55, 57, 61] }
const C: Harmony = { root: 36, chord: [52, 57, 58, 62] }
const C_OPEN: Harmony = { root: 36, chord: [53, 55, 58, 62] }

// biome-ignore format: four bars a line
export const LOUNGE_BARS: readonly Harmony[] = [
  F, D, G_MINOR, C,
  F, D, C_OPEN, F_HOME,
  A, D, G, C,
  F, D, G_MINOR, C,
]

/** The bass notes of each bar, one a beat, in half tones above the root. The last one leads to the next bar. */
// biome-ignore format: four bars a line
const LOUNGE_BASS: readonly (readonly number[])[] = [
  [0, 7, 4, -1], [0, 4, 7, 4], [0, 7, 3, 0], [0, 4, 7, 4],
  [0, 7, 4, -1], [0, 4, 2, -1], [0, 7, 10, 4], [0, 4, 7, 5],
  [0, 7, 4, 0], [0, 3, 4, 7], [0, 4, 7, 0], [0, 2, 3, 4],
  [0, 7, 4, -1], [0, 4, 7, 4], [0, 7, 3, 0], [0, 2, 3, 4],
]

// biome-ignore format: a bar a line
const TUNE: Tune = [[0, 72, 3], [3, 74, 1], [4, 76, 2], [6, 72, 2]]
// biome-ignore format: a bar a line
const TUNE_GOES_ON: Tune = [[0, 69, 3], [3, 72, 1], [4, 74, 4]]
// biome-ignore format: a bar a line
const TUNE_CLIMBS: Tune = [[0, 70, 3], [3, 72, 1], [4, 74, 2], [6, 77, 2]]

/** One tune for each bar. */
// biome-ignore format: a bar a line
export const LOUNGE_MELODY: readonly Tune[] = [
  TUNE,
  TUNE_GOES_ON,
  TUNE_CLIMBS,
  [[0, 76, 3], [3, 74, 1], [4, 69, 4]],
  TUNE,
  TUNE_GOES_ON,
  [[0, 74, 3], [3, 70, 1], [4, 72, 2], [6, 74, 1], [7, 76, 1]],
  [[0, 77, 4], [5, 72, 1], [6, 74, 1], [7, 76, 1]],
  [[0, 79, 3], [3, 76, 1], [4, 73, 4]],
  [[0, 78, 3], [3, 76, 1], [4, 72, 4]],
  [[0, 77, 3], [3, 74, 1], [4, 71, 4]],
  [[0, 76, 3], [3, 72, 1], [4, 70, 2], [6, 69, 1], [7, 71, 1]],
  TUNE,
  TUNE_GOES_ON,
  TUNE_CLIMBS,
  [[0, 81, 3], [3, 79, 1], [4, 76, 2], [6, 74, 2]],
]

const BASS: Timbre = { index: 0.9, indexEnd: 0.3, attack: 0.01, sustain: 0.75, gain: 0.42 }
const DEEP: Timbre = { index: 0.02, indexEnd: 0.01, attack: 0.012, sustain: 0.8, gain: 0.2 }
const STAB: Timbre = { index: 1.6, indexEnd: 0.25, attack: 0.004, decay: 0.3, sustain: 0.3, release: 0.12, gain: 0.07 }
const STAB_ROOT: Timbre = { ...STAB, index: 1, indexEnd: 0.2, sustain: 0.35, gain: 0.08 }
const LEAD: Timbre = {
  wave: 'triangle',
  index: 0.8,
  indexEnd: 1.6,
  attack: 0.03,
  sustain: 0.75,
  release: 0.1,
  gain: 0.12,
}
const HATS = [0, 2, 3, 4, 6, 7]

export function loungeBar(bar: number): Sound[] {
  const beat = LOUNGE_BEAT
  const { root, chord } = LOUNGE_BARS[bar] ?? F
  const stabs = [
    { at: beat, seconds: 0.45 * beat },
    { at: swingTime(5, beat), seconds: 0.3 * beat },
  ]
  return [
    ...(LOUNGE_BASS[bar] ?? []).flatMap((step, i) => {
      const time = { at: i * beat, seconds: 0.9 * beat }
      return [
        { ...BASS, ...time, note: root + step },
        { ...DEEP, ...time, note: root + step - 12 },
      ]
    }),
    ...stabs.flatMap((time) => [
      ...chord.map((note) => ({ ...STAB, ...time, note, detune: (note % 3) - 1 })),
      { ...STAB_ROOT, ...time, note: root + 12 },
    ]),
    ...HATS.map((eighth): Sound => {
      const [seconds, gain] = eighth % 2 ? [0.06, 0.05] : [0.11, 0.07]
      return { at: swingTime(eighth, beat), noise: [5000, 11000], seconds, gain }
    }),
    ...[1, 3].map((i): Sound => ({ at: i * beat, noise: [900, 4000], seconds: 0.16, gain: 0.06, attack: 0.02 })),
    { at: 0, kick: 0.36 },
    { at: 2 * beat, kick: 0.26 },
    ...(LOUNGE_MELODY[bar] ?? []).map(([eighth, note, eighths]) => ({
      ...LEAD,
      note,
      at: swingTime(eighth, beat),
      seconds: (eighths * beat) / 2 - 0.02,
    })),
  ]
}
