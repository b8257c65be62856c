// "arcade", the song of floor 7: a quick march of beeps in C.
import type { Sound, Timbre } from './instruments.ts'
import type { Harmony } from './score.ts'

export const ARCADE_BEAT = 60 / 144

const C: Harmony = { root: 48, chord: [60, 64, 67] }
const A_MINOR: Harmony = { root: 45, chord: [57, 60, 64] }
const F: Harmony = { root: 41, chord: [53, 57, 60] }
const G: Harmony = { root: 43, chord: [55, 59, 62] }

export const ARCADE_BARS: readonly Harmony[] = [C, A_MINOR, F, G, C, A_MINOR, F, C]

/** One number for each eighth; 0 is a rest. */
export const ARCADE_LEAD: readonly (readonly number[])[] = [
  [84, 0, 79, 84, 88, 86, 84, 0],
  [81, 0, 76, 81, 84, 83, 81, 0],
  [77, 81, 84, 81, 89, 88, 86, 84],
  [86, 0, 83, 79, 83, 86, 91, 0],
  [84, 0, 79, 84, 88, 86, 84, 0],
  [81, 0, 76, 81, 84, 83, 81, 0],
  [81, 84, 89, 84, 83, 86, 91, 86],
  [88, 91, 88, 86, 84, 79, 84, 0],
]

/** The harmony at an eighth. The second half of bar 6 has the chord G, which leads back to C. */
export const arcadeHarmony = (bar: number, eighth: number): Harmony =>
  bar === 6 && eighth >= 4 ? G : (ARCADE_BARS[bar] ?? C)

const BASS: Timbre = {
  wave: 'triangle',
  index: 0.8,
  indexEnd: 0.3,
  decay: 0.1,
  sustain: 0.6,
  release: 0.04,
  gain: 0.3,
}
const LEAD: Timbre = {
  wave: 'square',
  ratio: 2,
  index: 0.4,
  indexEnd: 0.2,
  gain: 0.055,
  attack: 0.004,
  decay: 0.08,
  sustain: 0.7,
  release: 0.05,
}
const BEEP: Timbre = {
  wave: 'square',
  index: 0.6,
  indexEnd: 0.2,
  gain: 0.03,
  attack: 0.003,
  decay: 0.06,
  sustain: 0.3,
  release: 0.03,
}
/** The order in which the beeps play the notes of a chord: up and back. */
const ARPEGGIO = [0, 1, 2, 1]

export function arcadeBar(bar: number): Sound[] {
  const beat = ARCADE_BEAT
  const eighths = Array.from({ length: 8 }, (_, eighth) => eighth)
  return [
    ...eighths.flatMap((eighth): Sound[] => {
      const at = (eighth * beat) / 2
      const lead = ARCADE_LEAD[bar]?.[eighth]
      const root = arcadeHarmony(bar, eighth).root + (eighth % 2 ? 12 : 0)
      return [
        { ...BASS, at, note: root, seconds: 0.42 * beat },
        ...(lead ? [{ ...LEAD, at, note: lead, seconds: 0.44 * beat }] : []),
        { at, noise: [7000, 12000], seconds: 0.03, gain: eighth % 2 ? 0.04 : 0.025 },
      ]
    }),
    ...Array.from({ length: 16 }, (_, n) => {
      const note = arcadeHarmony(bar, Math.floor(n / 2)).chord[ARPEGGIO[n % 4] ?? 0] ?? 60
      return { ...BEEP, at: (n * beat) / 4, note: note + 12, seconds: 0.2 * beat }
    }),
    { at: 0, kick: 0.34 },
    { at: 2 * beat, kick: 0.3 },
    ...[1, 3].map((i): Sound => ({ at: i * beat, noise: [1400, 6000], seconds: 0.09, gain: 0.09 })),
  ]
}
