// The players: each turns a pitch in hertz, a length in seconds and a force from 0 to 1 into sound, mono or [left,
// right].
import { BOX } from './drums.ts'
import { ensemble, type Partials } from './ensemble.ts'
import {
  drive,
  filter,
  hold,
  layer,
  noise,
  type OverTime,
  type Pair,
  path,
  pluck,
  RATE,
  type Sound,
  saw,
  shape,
  sine,
  strike,
  struck,
  wave,
} from './synth.ts'

/** Plays a pitch in hertz for some seconds, with a force from 0 to 1. */
type Instrument = (pitch: number, seconds: number, force: number, seed: number) => Sound | Pair

/** An ensemble as two players to the left and right of a common middle. */
function wide(tone: Sound, seconds: number, width: number, levelAt: OverTime, start: number): Pair {
  const size = tone.length
  const middle = 1 - width * 0.35
  const from = Math.round(start * size)
  const left = new Float32Array(Math.ceil(seconds * RATE))
  const right = new Float32Array(left.length)
  for (let i = 0; i < left.length; i++) {
    const loud = levelAt(i / RATE)
    const same = (tone[(from + i) % size] ?? 0) * middle
    const other = (tone[(from + i + size / 2) % size] ?? 0) * width
    left[i] = (same + other) * loud
    right[i] = (same - other) * loud
  }
  return [left, right]
}

const bowed = (tone: Sound, seconds: number, force: number, attack: number, release: number, seed: number): Pair =>
  wide(tone, seconds + release, 0.45, (time) => force * hold(time, seconds, attack, release), seed / 97)

const formant = (hertz: number, centre: number, width: number) => Math.exp(-(((hertz - centre) / width) ** 2))
const strings: Partials = (n, hertz) => n ** -1.5 / (1 + (hertz / 2600) ** 2)
const voices: Partials = (n, hertz) =>
  n ** -1.1 * (0.08 + formant(hertz, 520, 190) + 0.5 * formant(hertz, 1150, 260) + 0.1 * formant(hertz, 2700, 500))
const horns: Partials = (n, hertz) => (n ** -0.7 * (0.15 + formant(hertz, 480, 420))) / (1 + (hertz / 1500) ** 3)
const brisk: Partials = (n, hertz) => n ** -1.05 / (1 + (hertz / 4200) ** 2)
const brass: Partials = (n, hertz) => (n ** -0.3 * (0.35 + formant(hertz, 1100, 900))) / (1 + (hertz / 4500) ** 3)

const RANKS: Readonly<Record<number, number>> = {
  1: 1,
  2: 0.75,
  3: 0.3,
  4: 0.5,
  5: 0.06,
  6: 0.2,
  8: 0.22,
  12: 0.06,
  16: 0.05,
}
const pipes: Partials = (n) => RANKS[n] ?? 0.012

interface Pipe {
  /** The levels of the second harmonic and up. */
  overtones: readonly number[]
  tremble: number
  breath: number
  attack: number
}

/** A pipe that is blown: the louder, the richer. */
function blown(
  pitch: number,
  seconds: number,
  force: number,
  seed: number,
  { overtones, tremble, breath, attack }: Pipe,
): Sound {
  const length = seconds + 0.16
  const late = (time: number) => Math.min(1, Math.max(0, time - 0.25) * 2)
  const drift = (time: number) =>
    pitch * (1 + tremble * late(time) * Math.sin(time * 31 + seed) - 0.008 * Math.exp(-time * 40))
  let phase = 0
  const body = wave(length, (time) => {
    phase += (2 * Math.PI * drift(time)) / RATE
    const loud = hold(time, seconds * 0.96, attack, 0.13) * (0.9 + 0.1 * Math.sin(time * 31 + seed + 1))
    return loud * overtones.reduce((sum, gain, i) => sum + loud * gain * Math.sin((i + 2) * phase), Math.sin(phase))
  })
  const blow = (time: number) => hold(time, seconds * 0.9, 0.03, 0.1) * (0.3 + Math.exp(-time * 25))
  const air = shape(filter(noise(length, seed), 'band', pitch * 2, 3), blow)
  return layer([body, force * 0.5], [air, force * breath])
}

export const instruments = {
  strings: (pitch, seconds, force, seed) =>
    bowed(
      ensemble(pitch, strings, 11, 2),
      seconds,
      force,
      Math.min(0.9, seconds * 0.25),
      Math.min(1.4, seconds * 0.6),
      seed,
    ),

  choir: (pitch, seconds, force, seed) =>
    bowed(
      ensemble(pitch, voices, 12, 2),
      seconds,
      force,
      Math.min(1.3, seconds * 0.35),
      Math.min(2, seconds * 0.7),
      seed,
    ),

  /** Horns: the louder, the brighter. */
  horns(pitch, seconds, force, seed) {
    const swell = (time: number) => hold(time, seconds * 0.94, 0.07, 0.22) * (0.82 + 0.18 * Math.min(1, time / 0.5))
    const round = wide(ensemble(pitch, horns, 7, 2.5), seconds + 0.3, 0.3, (time) => force * swell(time), seed / 97)
    const blare = wide(
      ensemble(pitch, brass, 7, 2.5),
      seconds + 0.3,
      0.3,
      (time) => force ** 2 * swell(time) ** 3,
      seed / 97,
    )
    return [layer([round[0], 0.6], [blare[0], 1.1]), layer([round[1], 0.6], [blare[1], 1.1])]
  },

  /** A wooden flute with a vibrato that sets in late. */
  flute: (pitch, seconds, force, seed) =>
    blown(pitch, seconds, force, seed, {
      overtones: [0.32, 0.16, 0.04],
      tremble: 0.0045,
      breath: 0.035,
      attack: 0.055,
    }),

  /** A clarinet: a pipe closed at one end, so every second overtone is missing. */
  clarinet: (pitch, seconds, force, seed) =>
    blown(pitch, seconds, force, seed, {
      overtones: [0.03, 0.42, 0.05, 0.26, 0.05, 0.12, 0.03, 0.07],
      tremble: 0.0016,
      breath: 0.012,
      attack: 0.045,
    }),

  /** Metal bars with a felt hammer: a celesta's warmth. */
  bell: (pitch, _seconds, force, seed) =>
    layer(
      [
        struck(
          3.2,
          pitch,
          [
            [1, 0.6, 2.8],
            [1.0016, 0.25, 2.4],
            [2, 0.16, 1.5],
            [3.98, 0.14 * force, 0.7],
            [6.9, 0.05 * force, 0.16],
          ],
          seed,
        ),
        force,
      ],
      [struck(0.05, 1900, [[1, 0.3, 0.03]], seed), force * 0.12],
    ),

  /** A bell that sank: long, dark, with a minor third in its bronze. */
  sunken: (pitch, _seconds, force, seed) =>
    struck(
      6,
      pitch,
      [
        [1, 0.5, 5.5],
        [1.002, 0.3, 5],
        [0.5, 0.22, 6],
        [2, 0.2, 3],
        [2.4, 0.045, 2],
        [3.01, 0.08, 1.4],
        [4.2, 0.09 * force, 0.9],
        [6.8, 0.05 * force, 0.4],
      ],
      seed,
    ).map((value) => value * force),

  harp: (pitch, _seconds, force, seed) =>
    pluck(2.6, pitch, { bright: 0.05 + 0.3 * force, ring: 2.4, seed }).map((value) => value * force * 0.7),

  /** A lute with two strings for each tone, plucked with a quill; its body knocks along. */
  lute(pitch, seconds, force, seed) {
    const quill = { bright: 0.2 + 0.4 * force, ring: 1.5 }
    const course = layer(
      [pluck(1.9, pitch, { ...quill, seed }), 0.6],
      [pluck(1.9, pitch * 1.0025, { ...quill, seed: seed + 1 }), 0.45, 0.007],
    )
    const belly = layer(
      [course, 0.75],
      [filter(course, 'band', 210, 1.2), 0.4],
      [filter(course, 'band', 480, 1.5), 0.35],
    )
    return shape(layer([belly, force * 0.75], [struck(0.08, 190, BOX, seed), force * 0.12]), (time) =>
      Math.exp(-Math.max(0, time - seconds) * 7),
    )
  },

  /** Wooden bars over pipes: the second tone lies two octaves up, and the low bars ring longest. */
  marimba(pitch, _seconds, force, seed) {
    const ring = Math.min(1.5, 300 / pitch)
    return layer(
      [
        struck(
          1.6,
          pitch,
          [
            [1, 0.7, ring],
            [3.98, 0.24 * force, ring * 0.3],
            [9.8, 0.12 * force, ring * 0.1],
          ],
          seed,
        ),
        force,
      ],
      [shape(filter(noise(0.03, seed), 'low', 900), (time) => strike(time, 0.001, 0.025)), force * 0.3],
    )
  },

  /** A wet finger on the rims of two glasses that are not quite alike. */
  glass(pitch, seconds, force, seed) {
    const length = seconds + 0.7
    const swell = (time: number) => force * hold(time, seconds, 0.14, 0.7)
    const glassAt = (side: number) => {
      const rim = (ratio: number, sway: number) =>
        shape(
          sine(length, pitch * ratio * (1 + side * 0.0006)),
          (time) => 0.88 + 0.12 * Math.sin(time * sway + seed + side),
        )
      const finger = filter(noise(length, seed + side), 'band', pitch * 3, 9)
      return shape(layer([rim(1, 29), 0.36], [rim(2, 17), 0.06], [rim(2.76, 11), 0.035], [finger, 0.012]), swell)
    }
    return [glassAt(-1), glassAt(1)]
  },

  /** Ranks of pipes at the tone, its octaves and fifths: steady, with a cough at the start. */
  organ(pitch, seconds, force, seed) {
    const length = seconds + 0.3
    const cough = shape(filter(noise(length, seed), 'band', pitch * 4, 4), (time) => force * Math.exp(-time * 45))
    const [left, right] = wide(
      ensemble(pitch, pipes, 2, 9),
      length,
      0.25,
      (time) => force * hold(time, seconds * 0.97, 0.06, 0.3),
      seed / 97,
    )
    return [layer([left, 1], [cough, 0.04]), layer([right, 1], [cough, 0.04])]
  },

  /** Many bows that bounce off the string. */
  bows: (pitch, _seconds, force, seed) =>
    wide(ensemble(pitch, brisk, 12, 2), 0.34, 0.5, (time) => force * strike(time, 0.012, 0.3), seed / 97),

  /** A soft bass whose overtones still speak on a small loudspeaker. */
  bass(pitch, seconds, force) {
    const length = seconds + 0.15
    const string = filter(saw(length, pitch), 'low', path({ 0: 900 * force + 250, 0.25: 420, 2: 260 }), 0.8)
    const mix = layer([sine(length, pitch), 0.75], [string, 0.6], [sine(length, pitch * 2), 0.16])
    return shape(
      drive(mix, 1.3),
      (time) => force * hold(time, seconds * 0.92, 0.012, 0.12) * (0.62 + 0.38 * Math.exp(-time * 2.5)),
    )
  },

  /** The bass of the fire: a saw driven hard, short and dry. */
  growl(pitch, seconds, force) {
    const length = seconds + 0.06
    const two = layer([saw(length, pitch * 0.997, 0.3), 0.5], [saw(length, pitch * 1.004, 0.8), 0.5])
    const open = filter(two, 'low', path({ 0: 800 + 2600 * force, 0.18: 900, 1: 420 }), 1.5)
    const mix = layer([drive(open, 2.6), 0.6], [sine(length, pitch), 0.55])
    return shape(mix, (time) => force * hold(time, seconds * 0.8, 0.004, 0.05) * (0.55 + 0.45 * Math.exp(-time * 7)))
  },

  /** A drop of water: a ringing bubble whose pitch runs up to its note. */
  drop: (pitch, _seconds, force) =>
    shape(
      sine(0.5, (time) => pitch * (1 - 0.35 * Math.exp(-time * 28))),
      (time) => force * 0.6 * strike(time, 0.004, 0.42),
    ),

  /** A far call that slides down into its tone and shivers. */
  whale(pitch, seconds, force, seed) {
    const slide = path({ 0: pitch * 0.75, [seconds * 0.28]: pitch, [seconds * 0.62]: pitch, [seconds]: pitch * 0.66 })
    const throat = saw(seconds, (time) => slide(time) * (1 + 0.006 * Math.sin(time * 27 + seed)))
    const mouth = filter(throat, 'low', (time) => slide(time) * (1.4 + 1.2 * Math.sin((Math.PI * time) / seconds)), 1.6)
    return shape(mouth, (time) => force * 0.5 * Math.sin((Math.PI * time) / seconds) ** 1.5)
  },
} satisfies Record<string, Instrument>
