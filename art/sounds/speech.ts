// Spoken lines: Debian's `flite` says the words, then they get a new throat, since flite's own buzzes like a machine.
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { add, dice, filter, level, type OverTime, RATE, type Sound, wave } from './synth.ts'

const SPEECH_RATE = 16000
/** Samples between two looks at the mouth. */
const HOP = 80
const FRAME = 480
/** Poles of the mouth's filter. */
const HOLLOWS = 20

function say(text: string, slower: number): Float32Array {
  const file = join(tmpdir(), `line-${process.pid}-${text.length}.wav`)
  const run = spawnSync('flite', ['-voice', 'rms', '--setf', `duration_stretch=${slower}`, '-t', text, '-o', file])
  if (run.status !== 0) throw new Error(`flite failed on "${text}": ${run.error ?? run.stderr}`)
  const bytes = readFileSync(file).subarray(44)
  rmSync(file)
  return Float32Array.from({ length: bytes.length >> 1 }, (_, i) => bytes.readInt16LE(2 * i) / 32768)
}

interface Mouth {
  filter: readonly number[]
  strength: number
  /** How much the throat sounds, 0 to 1. */
  voiced: number
}

/** Works out the mouth's filter at one moment, with the Levinson-Durbin recursion. */
function look(speech: Float32Array, centre: number): Mouth {
  const frame = Float64Array.from({ length: FRAME }, (_, i) => {
    const at = centre + i - FRAME / 2
    return ((speech[at] ?? 0) - 0.95 * (speech[at - 1] ?? 0)) * (0.5 - 0.5 * Math.cos((2 * Math.PI * i) / FRAME))
  })
  const alike = (lag: number) => {
    let sum = 0
    for (let i = lag; i < FRAME; i++) sum += (frame[i] ?? 0) * (frame[i - lag] ?? 0)
    return sum
  }
  const near = Array.from({ length: HOLLOWS + 1 }, (_, lag) => alike(lag))
  const whole = (near[0] ?? 0) * 1.0005 + 1e-7
  near[0] = whole
  let rest = whole
  let mouth: number[] = []
  for (let order = 0; order < HOLLOWS; order++) {
    const known = mouth.reduce((sum, value, k) => sum + value * (near[order - k] ?? 0), 0)
    const bounce = ((near[order + 1] ?? 0) - known) / rest
    mouth = [...mouth.map((value, k) => value - bounce * (mouth[order - 1 - k] ?? 0)), bounce]
    rest *= 1 - bounce * bounce
  }
  let buzz = 0
  for (let lag = SPEECH_RATE / 280; lag < SPEECH_RATE / 70; lag++) buzz = Math.max(buzz, alike(Math.round(lag)) / whole)
  return { filter: mouth, strength: Math.sqrt(rest / FRAME), voiced: Math.max(0, Math.min(1, (buzz - 0.2) * 5)) }
}

export interface Speaker {
  slower?: number
  /** The melody in hertz over the share of the line from 0 to 1. */
  pitch: OverTime
  /** Above 1 the speaker is larger. */
  body?: number
  /** The share of air in the voice. */
  breath?: number
  /** How much every second stroke of the throat stumbles. */
  rough?: number
}

export function speak(text: string, { slower = 1, pitch, body = 1, breath = 0.4, rough = 0.3 }: Speaker): Sound {
  const speech = say(text, slower / body)
  const out = new Float32Array(speech.length)
  const roll = dice(1)
  const dull = 1 - Math.exp((-2 * Math.PI * 2600) / SPEECH_RATE) // below, a voice is mostly strokes, above it is mostly air
  let wander = 0
  let phase = 0
  let strokes = 0
  let stroke = 0
  let stumble = 1
  let lowStroke = 0
  let lowAir = 0
  let now = look(speech, 0)
  for (let i = 0; i < speech.length; i++) {
    if (i && i % HOP === 0) now = look(speech, i)
    wander = wander * 0.9985 + (roll() - 0.5) * 0.0022
    const turn = (pitch(i / speech.length) * body * stumble * (1 + wander)) / SPEECH_RATE
    phase += turn
    let beat = 0
    if (phase >= 1) {
      phase -= 1
      strokes++
      stumble = 1 + (roll() - 0.5) * 0.015 + (strokes % 2 ? 0.06 : -0.06) * rough
      stroke = 1 - 0.12 * roll() - (strokes % 2 ? rough * (0.3 + 0.5 * roll()) : 0)
      beat = stroke / Math.sqrt(turn)
    }
    const air = (roll() + roll() + roll() - 1.5) * 2
    lowStroke += dull * (beat - lowStroke)
    lowAir += dull * (air - lowAir)
    const puffs = 0.4 + 1.5 * stroke * Math.exp(-phase * 4)
    const throat = lowStroke * (1 - breath) + (air - lowAir) * puffs * 0.8 + lowAir * breath * puffs
    let value = now.strength * (now.voiced * throat + (1 - now.voiced) * air)
    now.filter.forEach((weight, k) => {
      value += weight * (out[i - 1 - k] ?? 0)
    })
    out[i] = value
  }
  for (let i = 1; i < out.length; i++) add(out, i, 0.95 * (out[i - 1] ?? 0))
  const step = SPEECH_RATE / RATE / body
  const stretched = wave((out.length / SPEECH_RATE) * body, (_, i) => {
    const at = Math.floor(i * step)
    return (out[at] ?? 0) + ((out[at + 1] ?? 0) - (out[at] ?? 0)) * (i * step - at)
  })
  const line = level(filter(filter(stretched, 'low', 7200), 'high', 90))
  const first = line.findIndex((value) => Math.abs(value) > 0.02)
  return line.slice(
    Math.max(0, first - 0.02 * RATE),
    line.findLastIndex((value) => Math.abs(value) > 0.01) + 0.02 * RATE,
  )
}
