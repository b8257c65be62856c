// All sounds and songs of the casino are made of three things: notes, bursts of noise, and beats of a bass drum.

/** A note of two oscillators: the one that is heard, and one that bends its pitch. */
export interface Note {
  /** Seconds after the start of the effect or the bar that it belongs to. */
  readonly at?: number
  /** The pitch as a MIDI number: 69 is the A of 440 Hz. */
  readonly note: number
  readonly seconds: number
  /** Loudness at its peak. */
  readonly gain: number
  readonly wave?: OscillatorType
  /** The bending oscillator's frequency, as a multiple of the note's. */
  readonly ratio?: number
  /** How far the pitch bends, as a multiple of the note's frequency, at the start and at the end. */
  readonly index: number
  readonly indexEnd?: number
  /** Cents. */
  readonly detune?: number
  /** Seconds up to the peak, and from there down to `sustain`, which is a share of the peak. */
  readonly attack?: number
  readonly decay?: number
  readonly sustain?: number
  readonly release?: number
}

/** How a note sounds, whatever its pitch and length. */
export type Timbre = Omit<Note, 'at' | 'note' | 'seconds'>

/** A burst of noise between two frequencies: cards, cymbals, crowds. */
interface Noise {
  readonly at?: number
  readonly noise: readonly [low: number, high: number]
  readonly seconds: number
  readonly gain: number
  readonly attack?: number
}

/** A beat of the bass drum. `kick` is its loudness. */
interface Kick {
  readonly at?: number
  readonly kick: number
}

export type Sound = Note | Noise | Kick

const SILENT = 0.0001
const KICK_SECONDS = 0.35
/** In hertz. A noise whose band is at least this wide is loud enough as it is. */
const WIDE_BAND = 6000

const midiToHz = (note: number): number => 440 * 2 ** ((note - 69) / 12)

/** Schedules the sounds to play through `out`. `start` is when they begin, in seconds by the audio context's clock. */
export function play(out: AudioNode, start: number, sounds: readonly Sound[]): void {
  for (const sound of sounds) {
    const at = start + (sound.at ?? 0)
    if ('note' in sound) playNote(out, at, sound)
    else if ('noise' in sound) playNoise(out, at, sound)
    else playKick(out, at, sound.kick)
  }
}

/** How long it takes until the last of the sounds has ended. */
export const secondsOf = (sounds: readonly Sound[]): number =>
  Math.max(0, ...sounds.map((sound) => (sound.at ?? 0) + lengthOf(sound)))

function lengthOf(sound: Sound): number {
  if ('kick' in sound) return KICK_SECONDS
  return 'note' in sound ? heldFor(sound) + (sound.release ?? RELEASE) : sound.seconds
}

const ATTACK = 0.005
const DECAY = 0.2
const RELEASE = 0.08
/** How long a note is held: at least until it has reached its sustained loudness. */
const heldFor = ({ attack = ATTACK, decay = DECAY, seconds }: Note) => Math.max(attack + decay, seconds)

function playNote(out: AudioNode, at: number, sound: Note): void {
  const { note, seconds, gain, wave = 'sine', ratio = 1, index, indexEnd = index * 0.2, detune = 0 } = sound
  const { attack = ATTACK, decay = DECAY, sustain = 0.5, release = RELEASE } = sound
  const { context } = out
  const frequency = midiToHz(note)
  const carrier = new OscillatorNode(context, { type: wave, frequency, detune })
  const bender = new OscillatorNode(context, { frequency: frequency * ratio })
  const depth = new GainNode(context, { gain: 0 })
  depth.gain.setValueAtTime(frequency * index, at)
  depth.gain.exponentialRampToValueAtTime(Math.max(1, frequency * indexEnd), at + Math.max(0.02, seconds))
  bender.connect(depth).connect(carrier.frequency)

  const loudness = new GainNode(context, { gain: 0 })
  const held = Math.max(SILENT, gain * sustain)
  const end = at + heldFor(sound)
  loudness.gain.setValueAtTime(SILENT, at)
  loudness.gain.exponentialRampToValueAtTime(gain, at + attack)
  loudness.gain.exponentialRampToValueAtTime(held, at + attack + decay)
  loudness.gain.setValueAtTime(held, end)
  loudness.gain.exponentialRampToValueAtTime(SILENT, end + release)
  carrier.connect(loudness).connect(out)
  for (const oscillator of [carrier, bender]) {
    oscillator.start(at)
    oscillator.stop(end + release + 0.05)
  }
}

function playNoise(out: AudioNode, at: number, { noise: [low, high], seconds, gain, attack = 0.003 }: Noise): void {
  const { context } = out
  const length = Math.max(1, Math.floor(context.sampleRate * seconds))
  const buffer = new AudioBuffer({ length, sampleRate: context.sampleRate })
  const samples = buffer.getChannelData(0)
  for (let i = 0; i < length; i++) samples[i] = 2 * Math.random() - 1
  const source = new AudioBufferSourceNode(context, { buffer })
  const frequency = Math.sqrt(low * high)
  const band = new BiquadFilterNode(context, {
    type: 'bandpass',
    frequency,
    Q: Math.max(0.3, frequency / Math.max(1, high - low)),
  })
  const loudness = new GainNode(context, { gain: 0 })
  loudness.gain.setValueAtTime(SILENT, at)
  // Make a narrow band louder, because it lets only little of the noise through.
  const share = Math.min(1, (high - low) / WIDE_BAND)
  loudness.gain.exponentialRampToValueAtTime(gain / Math.sqrt(share), at + attack)
  loudness.gain.exponentialRampToValueAtTime(SILENT, at + seconds)
  source.connect(band).connect(loudness).connect(out)
  source.start(at)
  source.stop(at + seconds + 0.02)
}

function playKick(out: AudioNode, at: number, gain: number): void {
  const { context } = out
  const drum = new OscillatorNode(context)
  drum.frequency.setValueAtTime(120, at)
  drum.frequency.exponentialRampToValueAtTime(42, at + 0.13)
  const loudness = new GainNode(context, { gain: 0 })
  loudness.gain.setValueAtTime(SILENT, at)
  loudness.gain.exponentialRampToValueAtTime(gain, at + 0.004)
  loudness.gain.exponentialRampToValueAtTime(SILENT, at + 0.3)
  drum.connect(loudness).connect(out)
  drum.start(at)
  drum.stop(at + KICK_SECONDS)
}
