// The casino's sound effects, each made of a few notes or bursts of noise.
import { type Note, play, type Sound, secondsOf, type Timbre } from './instruments.ts'
import { LOUNGE_BARS } from './lounge.ts'
import { casinoSoundsOn, startCasinoAudio } from './mixer.ts'

/** Returns the same sound at several pitches, one after the other. */
const run = (notes: readonly number[], apart: number, sound: Omit<Note, 'note' | 'at'>): Note[] =>
  notes.map((note, i) => ({ ...sound, note, at: i * apart }))

/**
 * The ratio is not a whole number, so the overtones don't line up with the note and it sounds
 * hard, like something struck. Attack and decay take 0.035 seconds, longer than the 0.03 asked
 * for, so the note is held for 0.035. The second note of `chip` starts just then, over the first
 * one's release.
 */
const CHIP = { seconds: 0.03, ratio: 2.7, index: 2, decay: 0.03, sustain: 0.1 }
/**
 * The decay outlasts the `seconds` given in `win` and `bigwin`, so a note is held for 0.305
 * seconds (attack 0.005 and decay 0.3), then fades for 0.3. The notes start 0.08 or 0.09 apart and
 * so ring over each other.
 */
const BELLS = { ratio: 3.5, index: 2.5, indexEnd: 0.2, decay: 0.3, sustain: 0.2, release: 0.3 }
const DING = { ratio: 3.5, index: 3, indexEnd: 0.1, gain: 0.16, sustain: 0.1 }
const LOSE = { index: 1, gain: 0.08, sustain: 0.3 }
/**
 * With a ratio of 0.5, the bending oscillator runs an octave below the note, which makes it
 * rougher and deeper.
 */
const HOOF = { note: 36, seconds: 0.05, ratio: 0.5, index: 1, gain: 0.18, decay: 0.04, sustain: 0.1 }
/**
 * Here `indexEnd` is above `index`, so a note gets brighter while it lasts. Without it, the bend
 * would shrink to a fifth.
 */
const BRASS: Timbre = {
  wave: 'sawtooth',
  index: 2.2,
  indexEnd: 3,
  gain: 0.12,
  attack: 0.02,
  decay: 0.1,
  sustain: 0.8,
}
const SQUEAK = { ratio: 2, index: 1.5, indexEnd: 4, gain: 0.09, decay: 0.06, sustain: 0.3 }
/**
 * `buzzer` plays this twice, once 14 cents higher. At note 46, about 116.5 Hz, that is nearly 1 Hz
 * apart, so the two slowly drift against each other. Equal indexes keep the tone harsh to its end.
 */
const BUZZ: Note = {
  note: 46,
  seconds: 0.55,
  wave: 'sawtooth',
  index: 3,
  indexEnd: 3,
  gain: 0.1,
  attack: 0.01,
  decay: 0.05,
  sustain: 0.9,
}

/**
 * Sounds without `at` begin together. `satisfies` checks the entries but keeps their exact keys,
 * from which `SoundName` is made, so a new entry here is a new name too.
 */
const EFFECTS = {
  chip: [
    { ...CHIP, note: 96, gain: 0.12 },
    { ...CHIP, note: 99, gain: 0.1, at: 0.035 },
  ],
  card: [{ noise: [1500, 6000], seconds: 0.05, gain: 0.18 }],
  tick: [{ noise: [2000, 5000], seconds: 0.015, gain: 0.08 }],
  stop: [
    { note: 40, seconds: 0.08, ratio: 0.5, index: 2, gain: 0.35, decay: 0.06, sustain: 0.1 },
    { noise: [400, 1500], seconds: 0.04, gain: 0.12 },
  ],
  win: run([72, 76, 79, 84], 0.09, { ...BELLS, seconds: 0.25, gain: 0.14 }),
  bigwin: run([72, 76, 79, 84, 72, 76, 79, 84, 84, 88, 91, 96], 0.08, { ...BELLS, seconds: 0.22, gain: 0.13 }),
  lose: [
    { ...LOSE, note: 55, seconds: 0.2, decay: 0.2 },
    { ...LOSE, note: 52, seconds: 0.3, decay: 0.3, at: 0.18 },
  ],
  ding: [
    { ...DING, note: 88, seconds: 0.5, decay: 0.6, release: 0.6 },
    { ...DING, note: 84, seconds: 0.7, decay: 0.8, release: 0.8, at: 0.32 },
  ],
  doors: [{ noise: [200, 900], seconds: 0.45, gain: 0.07, attack: 0.15 }],
  gallop: [0, 0.09, 0.24, 0.33].map((at) => ({ ...HOOF, at })),
  crowd: [{ noise: [300, 2500], seconds: 2.2, gain: 0.12, attack: 0.5 }],
  fanfare: [
    { ...BRASS, note: 67, seconds: 0.18 },
    { ...BRASS, note: 72, seconds: 0.18, at: 0.2 },
    { ...BRASS, note: 76, seconds: 0.18, at: 0.4 },
    { ...BRASS, note: 79, seconds: 0.45, at: 0.6 },
    { ...BRASS, note: 76, seconds: 0.16, at: 1.1 },
    { ...BRASS, note: 79, seconds: 0.7, at: 1.3 },
  ],
  step: [{ noise: [300, 1200], seconds: 0.03, gain: 0.03 }],
  roll: [{ noise: [110, 480], seconds: 0.5, gain: 0.11, attack: 0.08 }],
  thunk: [
    { note: 43, seconds: 0.09, ratio: 0.5, index: 2, gain: 0.3, decay: 0.07, sustain: 0.1 },
    { noise: [300, 1200], seconds: 0.05, gain: 0.1 },
  ],
  bop: [
    { note: 50, seconds: 0.06, ratio: 1.5, index: 3, gain: 0.28, decay: 0.05, sustain: 0.1 },
    { noise: [500, 2500], seconds: 0.04, gain: 0.14 },
  ],
  squeak: [
    { ...SQUEAK, note: 88, seconds: 0.06 },
    { ...SQUEAK, note: 93, seconds: 0.07, at: 0.06 },
  ],
  oops: run([70, 66, 61], 0.1, { wave: 'triangle', seconds: 0.11, index: 1.5, gain: 0.1, decay: 0.1, sustain: 0.4 }),
  swish: [{ noise: [2500, 9000], seconds: 0.22, gain: 0.12, attack: 0.03 }],
  clank: [{ note: 77, seconds: 0.12, ratio: 3.7, index: 4, indexEnd: 0.5, gain: 0.13, decay: 0.12, sustain: 0.1 }],
  buzzer: [BUZZ, { ...BUZZ, detune: 14 }],
  ratchet: [
    { noise: [1500, 4000], seconds: 0.02, gain: 0.1 },
    { note: 84, seconds: 0.03, ratio: 2, index: 1, gain: 0.05, decay: 0.03, sustain: 0.1 },
  ],
  clack: [{ noise: [900, 3000], seconds: 0.012, gain: 0.12 }],
  blip: [{ note: 84, seconds: 0.05, ratio: 2, index: 1, gain: 0.09, decay: 0.05, sustain: 0.2 }],
} satisfies Record<string, readonly Sound[]>

const PIANO: Timbre = { index: 2.4, indexEnd: 0.2, attack: 0.004, decay: 0.6, sustain: 0.25, release: 0.9, gain: 0.11 }

/** A random chord of the lounge song, one note after another. */
function pianoChord(): Sound[] {
  // Picks a bar, not a distinct chord, so a chord that fills more bars comes up more often. For F
  // the notes are 53, 52, 55, 57, 60 and 72: the root an octave up, the chord, and its top note an
  // octave up.
  const bar = LOUNGE_BARS[Math.floor(Math.random() * LOUNGE_BARS.length)]
  if (!bar) return []
  return run([bar.root + 12, ...bar.chord, (bar.chord.at(-1) ?? 0) + 12], 0.07, { ...PIANO, seconds: 1.4 })
}

export type SoundName = keyof typeof EFFECTS | 'piano'
/**
 * `piano` is added by hand because it has no entry in `EFFECTS`: its notes are chosen at each
 * call.
 */
export const SOUND_NAMES: readonly SoundName[] = [...(Object.keys(EFFECTS) as (keyof typeof EFFECTS)[]), 'piano']

/** What an effect is made of. The piano can play another chord each time. */
export const soundsOf = (name: SoundName): readonly Sound[] => (name === 'piano' ? pianoChord() : EFFECTS[name])

/** Plays an effect, unless effects are off or the player has not pressed anything yet. */
export function playSound(name: SoundName): void {
  // Checked before the audio is started, so an effect that is switched off doesn't keep the page's
  // sound awake.
  if (!casinoSoundsOn()) return
  // Asked for only once: a second call could give another piano chord, and its length might not
  // fit the one that plays.
  const sounds = soundsOf(name)
  const effects = startCasinoAudio(secondsOf(sounds))?.effects
  // Starting slightly ahead of the clock leaves time to schedule the attack before it is due.
  if (effects) play(effects, effects.context.currentTime + 0.01, sounds)
}
