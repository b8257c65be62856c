// A small synthesizer: every sound is an array of samples, or a pair of them for left and right.
// It sounds the same at every run, since its noise comes from seeds.

export const RATE = 48000
export const TURN = 2 * Math.PI

export type Sound = Float32Array<ArrayBuffer>
export type Pair = [left: Sound, right: Sound]
/** Something that changes with the seconds since the sound began. */
export type OverTime = (time: number) => number
export type Moving = number | OverTime
/** A way in which a struck body rings: ratio to its pitch, level, seconds to fall to a thousandth. */
export type Mode = readonly [ratio: number, level: number, fall: number]

export const hertz = (note: number) => 440 * 2 ** ((note - 69) / 12)
export const gainOf = (decibels: number) => 10 ** (decibels / 20)

const following = (value: Moving): OverTime => (typeof value === 'function' ? value : () => value)

export function add(sound: Float32Array | Float64Array, at: number, value: number): void {
  sound[at] = (sound[at] ?? 0) + value
}

/** Numbers from 0 to 1 that are the same at every run. */
export function dice(seed: number): () => number {
  let state = seed * 2654435761
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/** Samples from a function of the time in seconds. */
export function wave(seconds: number, sampleAt: (time: number, i: number) => number): Sound {
  const out = new Float32Array(Math.ceil(seconds * RATE))
  for (let i = 0; i < out.length; i++) out[i] = sampleAt(i / RATE, i)
  return out
}

export function noise(seconds: number, seed = 1): Sound {
  const roll = dice(seed)
  return wave(seconds, () => roll() * 2 - 1)
}

/** Rises in `attack` seconds, then falls to a thousandth in `fall` seconds. */
export const strike = (time: number, attack: number, fall: number) =>
  time < attack ? Math.sin((time / attack) * (TURN / 4)) : Math.exp((-6.9 * (time - attack)) / fall)

/** Rises, holds until `length`, and fades in `release` seconds, all with round corners. */
export function hold(time: number, length: number, attack: number, release: number): number {
  const up = time < attack ? 0.5 - 0.5 * Math.cos((time / attack) * (TURN / 2)) : 1
  if (time <= length) return up
  return time < length + release ? up * (0.5 + 0.5 * Math.cos(((time - length) / release) * (TURN / 2))) : 0
}

/** Seconds since the sound began, and the value reached by then. */
export type Curve = Readonly<Record<number, number>>

/** A value that follows the curve, in straight lines on a logarithmic scale. */
export function path(curve: Curve): OverTime {
  const points = Object.entries(curve)
    .map(([time, value]) => [Number(time), value] as const)
    .sort(([a], [b]) => a - b)
  return (time) => {
    const next = points.findIndex(([at]) => at > time)
    const [toTime, to] = points.at(next) ?? [0, 0]
    if (next <= 0) return to
    const [fromTime, from] = points[next - 1] ?? [0, 0]
    return from * (to / from) ** ((time - fromTime) / (toTime - fromTime))
  }
}

/** A filter with two poles; `cutoff` is in hertz. */
export function filter(input: Sound, kind: 'low' | 'high' | 'band', cutoff: Moving, sharpness = 0.7): Sound {
  const out = new Float32Array(input.length)
  const moves = typeof cutoff === 'function'
  const cutoffAt = following(cutoff)
  let low = 0
  let band = 0
  let slope = 0
  let first = 0
  let second = 0
  for (let i = 0; i < input.length; i++) {
    if (i % 32 === 0 && (moves || i === 0)) {
      slope = Math.tan((Math.PI * Math.min(cutoffAt(i / RATE), RATE * 0.45)) / RATE)
      first = 1 / (1 + slope * (slope + 1 / sharpness))
      second = slope * first
    }
    const now = input[i] ?? 0
    const rest = now - low
    const bandNow = first * band + second * rest
    const lowNow = low + slope * bandNow
    band = 2 * bandNow - band
    low = 2 * lowNow - low
    if (kind === 'low') out[i] = lowNow
    else if (kind === 'band') out[i] = bandNow / sharpness
    else out[i] = now - bandNow / sharpness - lowNow
  }
  return out
}

/** A saw wave without harsh mirror tones. */
export function saw(seconds: number, pitch: Moving, start = 0): Sound {
  const pitchAt = following(pitch)
  let phase = start
  return wave(seconds, (time) => {
    const step = pitchAt(time) / RATE
    phase += step
    if (phase >= 1) phase -= 1
    let value = 2 * phase - 1
    if (phase < step) value += (phase / step - 1) ** 2
    else if (phase > 1 - step) value -= ((phase - 1) / step + 1) ** 2
    return value
  })
}

export function sine(seconds: number, pitch: Moving): Sound {
  const pitchAt = following(pitch)
  let phase = 0
  return wave(seconds, (time) => {
    phase += pitchAt(time) / RATE
    return Math.sin(TURN * phase)
  })
}

/** A struck body that rings in several modes. */
export function struck(seconds: number, pitch: number, modes: readonly Mode[], seed = 1): Sound {
  const roll = dice(seed)
  const out = new Float32Array(Math.ceil(seconds * RATE))
  for (const [ratio, level, fall] of modes) {
    if (pitch * ratio > RATE * 0.4) continue
    const turn = (TURN * pitch * ratio) / RATE
    const start = roll() * 0.4
    const fade = Math.exp(-6.9 / (fall * RATE))
    let strength = level
    for (let i = 0; i < out.length && strength > 1e-5; i++) {
      add(out, i, strength * Math.sin(turn * i + start))
      strength *= fade
    }
  }
  return soften(out, 0.0008, 0.01)
}

/** A plucked string: a short noise runs round a delay as long as the pitch and loses its highs. */
export function pluck(seconds: number, pitch: number, { bright = 0.5, ring = 3, seed = 1 } = {}): Sound {
  const period = RATE / pitch
  const whole = Math.floor(period - 0.5)
  const rest = period - 0.5 - whole
  const line = filter(noise(whole / RATE + 0.001, seed), 'low', 700 + bright * 7000).slice(0, whole)
  const mean = line.reduce((sum, value) => sum + value, 0) / whole
  const picked = line.map((value, i) => value - mean - 0.6 * ((line[(i + whole - (whole >> 3)) % whole] ?? 0) - mean))
  const keep = 10 ** (-3 / (ring * pitch))
  let at = 0
  let last = 0
  let lastIn = 0
  let lastOut = 0
  const tune = (1 - rest) / (1 + rest)
  const out = wave(seconds, () => {
    const now = picked[at] ?? 0
    const soft = keep * (now * 0.5 + last * 0.5)
    last = now
    const tuned = tune * soft + lastIn - tune * lastOut
    lastIn = soft
    lastOut = tuned
    picked[at] = tuned
    at = (at + 1) % whole
    return now
  })
  return level(soften(out, 0.001, 0.05))
}

export const shape = (sound: Sound, levelAt: OverTime): Sound => sound.map((value, i) => value * levelAt(i / RATE))

export const drive = (sound: Sound, amount: number): Sound =>
  sound.map((value) => Math.tanh(value * amount) / Math.tanh(amount))

export const peakOf = (sound: Sound): number => sound.reduce((most, value) => Math.max(most, Math.abs(value)), 1e-9)

export function level(sound: Sound, peak = 1): Sound {
  const most = peakOf(sound)
  return sound.map((value) => (value * peak) / most)
}

/** Takes the edge off both ends, so that nothing clicks. */
export function soften(sound: Sound, start = 0.002, end = 0.01): Sound {
  const head = Math.round(start * RATE)
  const tail = Math.round(end * RATE)
  const last = sound.length - 1
  for (let i = 0; i < Math.min(head, sound.length); i++) sound[i] = (sound[i] ?? 0) * (i / head)
  for (let i = 0; i < Math.min(tail, sound.length); i++) sound[last - i] = (sound[last - i] ?? 0) * (i / tail)
  return sound
}

/** A sound, its gain, and the second at which it starts. */
export type Layer = readonly [sound: Sound, gain: number, at?: number]

/** Sounds laid over each other. */
export function layer(...parts: readonly Layer[]): Sound {
  const out = new Float32Array(Math.max(...parts.map(([sound, , at = 0]) => sound.length + Math.round(at * RATE))))
  for (const [sound, gain, at = 0] of parts) {
    const start = Math.round(at * RATE)
    for (let i = 0; i < sound.length; i++) add(out, start + i, (sound[i] ?? 0) * gain)
  }
  return out
}
