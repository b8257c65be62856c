// "show", the song at the title and outside the casino: two opening bars, then a brassy swing in B flat.
import type { Note, Sound, Timbre } from './instruments.ts'
import { type Harmony, swingTime, type Tune } from './score.ts'

export const SHOW_BEAT = 60 / 132
/** How many bars open the song. When the song repeats, they are left out. */
export const SHOW_OPENING = 2

const B_FLAT: Harmony = { root: 46, chord: [58, 62, 65, 67] }
const G: Harmony = { root: 43, chord: [59, 62, 65, 67] }
const C_MINOR: Harmony = { root: 48, chord: [58, 60, 63, 67] }
const F: Harmony = { root: 41, chord: [57, 60, 63, 65] }
const F_OPEN: Harmony = { root: 41, chord: [58, 60, 63, 67] }

export const SHOW_BARS: readonly Harmony[] = [B_FLAT, G, C_MINOR, F, B_FLAT, G, F_OPEN, B_FLAT]

/** The bass notes of each bar, one a beat, in half tones above the root. The last one leads to the next bar. */
// biome-ignore format: four bars a line
const SHOW_BASS: readonly (readonly number[])[] = [
  [0, 4, 2, -1], [0, 4, 7, 4], [0, 3, 7, 0], [0, 4, 7, 4],
  [0, 4, 2, -1], [0, 7, 4, -1], [0, 2, 3, 4], [0, 7, 4, -1],
]

// biome-ignore format: a bar a line
const CALL: Tune = [[0, 77, 3], [3, 79, 1], [4, 82, 4]]
// biome-ignore format: a bar a line
const HIGHER: Tune = [[0, 79, 3], [3, 81, 1], [4, 83, 4]]

/** One tune for each bar. */
// biome-ignore format: a bar a line
export const SHOW_MELODY: readonly Tune[] = [
  CALL,
  HIGHER,
  [[0, 84, 2], [2, 82, 1], [3, 79, 1], [4, 75, 2], [6, 79, 2]],
  [[0, 81, 3], [3, 79, 1], [4, 77, 4]],
  CALL,
  HIGHER,
  [[0, 84, 2], [2, 86, 1], [3, 84, 1], [4, 82, 2], [6, 79, 1], [7, 81, 1]],
  [[0, 82, 3], [4, 77, 1], [5, 79, 1], [6, 82, 2]],
]

const BASS: Timbre = { index: 1.1, indexEnd: 0.3, attack: 0.008, decay: 0.18, sustain: 0.7, release: 0.06, gain: 0.44 }
const DEEP: Timbre = { ...BASS, index: 0.02, indexEnd: 0.01, attack: 0.01, decay: 0.2, sustain: 0.8, gain: 0.22 }
const PAD: Timbre = { index: 1.4, indexEnd: 0.25, attack: 0.004, decay: 0.3, sustain: 0.3, release: 0.1, gain: 0.05 }
const LEAD: Timbre = {
  wave: 'sawtooth',
  index: 1.8,
  indexEnd: 2.6,
  gain: 0.1,
  attack: 0.025,
  decay: 0.15,
  sustain: 0.8,
}
const RISE: Timbre = { ...LEAD, index: 2.2, indexEnd: 3, attack: 0.01, decay: 0.08, release: 0.05 }
const BRASS: Omit<Timbre, 'gain'> = {
  wave: 'sawtooth',
  index: 2.4,
  indexEnd: 3.2,
  attack: 0.012,
  decay: 0.08,
  sustain: 0.7,
  release: 0.06,
}
const BELL: Timbre = {
  ratio: 3.5,
  index: 3,
  indexEnd: 0.1,
  attack: 0.002,
  decay: 0.35,
  sustain: 0.05,
  release: 0.3,
  gain: 0.05,
}

/** A chord of brass players who are a little out of tune with each other. */
const brassChord = (at: number, notes: readonly number[], seconds: number, gain: number): Note[] =>
  notes.map((note, i) => ({ ...BRASS, at, note, seconds, gain, detune: i % 2 ? 6 : -6 }))

/** Bells that play a chord from its highest note down, two octaves higher than written. */
const bellArpeggio = (at: number, chord: readonly number[]): Note[] =>
  chord.toReversed().map((note, i) => ({ ...BELL, at: at + 0.045 * i, note: note + 24, seconds: 0.35 }))

const beat = SHOW_BEAT

const curtain = (): Sound[] => [
  ...brassChord(0, [58, 62, 65, 70], 0.6 * beat, 0.06),
  ...brassChord(swingTime(1, beat), [58, 62, 65, 70], 0.4 * beat, 0.05),
  ...[65, 67, 69, 70, 72, 74, 75, 76].map((note, i) => ({
    ...RISE,
    note,
    at: 1.5 * beat + (i * beat) / 3.2,
    seconds: beat / 3.4,
  })),
  { at: 1.5 * beat, noise: [4000, 12000], seconds: 2.5 * beat, gain: 0.08, attack: 2.2 * beat },
  { kick: 0.42 },
]

const drumRoll = (): Sound[] => [
  ...brassChord(0, [57, 60, 63, 65, 69], 1.2 * beat, 0.07),
  { kick: 0.45 },
  { noise: [3000, 12000], seconds: 0.6, gain: 0.12 },
  ...[4, 5, 6, 7].map(
    (eighth): Sound => ({
      at: swingTime(eighth, beat),
      noise: [900, 5000],
      seconds: 0.08,
      gain: 0.08 + 0.012 * eighth,
    }),
  ),
  {
    ...BASS,
    index: 0.9,
    attack: 0.01,
    decay: 0.2,
    sustain: 0.75,
    release: 0.08,
    gain: 0.42,
    at: 3 * beat,
    note: 41,
    seconds: 0.9 * beat,
  },
]

/** Bars 0 and 1 are the opening; the others are the song. */
export function showBar(bar: number): Sound[] {
  if (bar < SHOW_OPENING) return bar ? drumRoll() : curtain()
  const entry = bar - SHOW_OPENING
  const { root, chord } = SHOW_BARS[entry] ?? B_FLAT
  const high = chord.map((note) => note + 12)
  // In every fourth bar, the brass chords rest.
  const stabs =
    entry % 4 === 3
      ? []
      : [...brassChord(swingTime(3, beat), high, 0.18 * beat, 0.035), ...brassChord(3 * beat, high, 0.22 * beat, 0.04)]
  return [
    ...(SHOW_BASS[entry] ?? []).flatMap((step, i) => {
      const time = { at: i * beat, seconds: 0.85 * beat }
      return [
        { ...BASS, ...time, note: root + step },
        { ...DEEP, ...time, note: root + step - 12 },
      ]
    }),
    { kick: 0.46 },
    { at: 2 * beat, kick: 0.38 },
    ...[1, 3].flatMap((i): Sound[] => [
      { at: i * beat, noise: [1200, 5500], seconds: 0.12, gain: 0.13 },
      { at: i * beat, noise: [6000, 11000], seconds: 0.04, gain: 0.06 },
    ]),
    ...Array.from({ length: 8 }, (_, eighth): Sound => {
      const [seconds, gain] = eighth % 2 ? [0.05, 0.035] : [0.09, 0.05]
      return { at: swingTime(eighth, beat), noise: [6000, 12000], seconds, gain }
    }),
    ...stabs,
    ...chord.map((note) => ({ ...PAD, note, seconds: 0.6 * beat })),
    ...(SHOW_MELODY[entry] ?? []).map(([eighth, note, eighths]) => ({
      ...LEAD,
      note,
      at: swingTime(eighth, beat),
      seconds: (eighths * beat) / 2 - 0.02,
    })),
    ...bellArpeggio(swingTime(7, beat), chord),
  ]
}
