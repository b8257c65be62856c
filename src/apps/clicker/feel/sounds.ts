// The sounds of the Clicker: chords, fanfares, and a tick for each press. During a long row of presses, the ticks get
// higher. The browser makes these sounds itself, so no sound file is loaded.
import { now } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { openAudio } from '#ui/sounds/audio.ts'
import { countOf } from '../rules/words.ts'

const KEY = 'quenrix.clicker.sound'
const LOUD = 0.5
const HOME = 261.63
/** The least time between two ticks. */
const TICK_MS = 40

let isOn = readStored(KEY) !== 'off'
let master: GainNode | null = null
let lastTick = 0

export const isSoundOn = (): boolean => isOn

export function setSound(on: boolean) {
  isOn = on
  writeStored(KEY, on ? 'on' : 'off')
  if (master) master.gain.value = on ? LOUD : 0
  if (on) playTick(rowPitch(4))
}

/**
 * Returns the audio node that all notes are played into, or null if the sound is off or can't be played. A compressor
 * keeps many notes at once from getting too loud.
 */
function entry(seconds: number): GainNode | null {
  const audio = isOn ? openAudio(seconds) : null
  if (!audio) return null
  if (master?.context === audio) return master
  const soft = new DynamicsCompressorNode(audio, { threshold: -14, knee: 10, ratio: 5 })
  master = new GainNode(audio, { gain: LOUD })
  master.connect(soft).connect(audio.destination)
  return master
}

interface Note {
  readonly hz: number
  readonly delay?: number
  readonly seconds: number
  readonly peak: number
  readonly wave?: OscillatorType
  /** The pitch that the note glides to. */
  readonly toHz?: number
}

function play(...notes: readonly Note[]) {
  const out = entry(Math.max(...notes.map(({ delay = 0, seconds }) => delay + seconds)))
  if (!out) return
  for (const { hz, delay = 0, seconds, peak, wave = 'triangle', toHz } of notes) {
    const start = out.context.currentTime + delay
    const voice = new OscillatorNode(out.context, { type: wave, frequency: hz })
    const gain = new GainNode(out.context, { gain: 0.0001 })
    if (toHz) {
      voice.frequency.setValueAtTime(hz, start)
      voice.frequency.exponentialRampToValueAtTime(toHz, start + seconds)
    }
    gain.gain.setValueAtTime(0.0001, start)
    gain.gain.exponentialRampToValueAtTime(peak, start + 0.006)
    gain.gain.exponentialRampToValueAtTime(0.0001, start + seconds)
    voice.connect(gain).connect(out)
    voice.start(start)
    voice.stop(start + seconds + 0.03)
  }
}

const up = (hz: number, semitones: number) => hz * 2 ** (semitones / 12)

/**
 * Returns the pitch for the nth press in a row. Every four presses make a small melody, which begins one note higher
 * after every eight presses, up to a highest note.
 */
export function rowPitch(row: number): number {
  const n = countOf(row)
  const step = Math.min(14, Math.floor(n / 8) + ([0, 2, 4, 2][n % 4] ?? 0))
  return up(HOME, 12 * Math.floor(step / 5) + ([0, 2, 4, 7, 9][step % 5] ?? 0))
}

export function playTick(hz: number) {
  if (now() - lastTick < TICK_MS) return
  lastTick = now()
  play({ hz, seconds: 0.11, peak: 0.2 }, { hz: 2 * hz, seconds: 0.05, peak: 0.05, wave: 'sine' })
}

export const playChord = (hz = 523.25) =>
  play(
    ...[0, 4, 7].map((tone, i) => ({
      hz: up(hz, tone),
      delay: 0.07 * i,
      seconds: 0.3,
      peak: 0.16,
      wave: 'sine' as const,
    })),
  )

export const playFanfare = (hz = 392) =>
  play(
    ...[0, 4, 7, 12, 16].map((tone, i) => ({
      hz: up(hz, tone),
      delay: 0.085 * i,
      seconds: i < 4 ? 0.26 : 0.7,
      peak: 0.17,
    })),
    { hz: hz / 2, delay: 0.34, seconds: 0.75, peak: 0.1, wave: 'sine' },
  )

export const playBurst = () => play({ hz: 220, toHz: 990, seconds: 0.3, peak: 0.12, wave: 'sawtooth' })
export const playFailure = () => play({ hz: 196, toHz: 82, seconds: 0.32, peak: 0.18, wave: 'sine' })
