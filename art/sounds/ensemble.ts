// Many players that hold one tone together: choir, strings, horns, organ.
import { add, dice, RATE, type Sound, TURN } from './synth.ts'

/** The level of harmonic `n` at its frequency. */
export type Partials = (n: number, hertz: number) => number

const SIZE = 1 << 18
const waves = new Map<Partials, Map<string, Sound>>()

/**
 * The tone as a wave of five seconds that repeats without a seam: each harmonic is a narrow band of noise, all made at
 * once by an inverse transform. `spread` is in cents. `core` is the share of one steady player: without it, a tone now
 * and then fades away.
 */
export function ensemble(pitch: number, partials: Partials, spread: number, core: number): Sound {
  const known = waves.get(partials) ?? new Map<string, Sound>()
  waves.set(partials, known)
  const key = `${pitch.toFixed(2)} ${spread} ${core}`
  const made = known.get(key) ?? make(pitch, partials, spread, core)
  known.set(key, made)
  return made
}

function make(pitch: number, partials: Partials, spread: number, core: number): Sound {
  const real = new Float64Array(SIZE)
  const imaginary = new Float64Array(SIZE)
  const roll = dice(1 + Math.round(pitch * 10))
  for (let n = 1; n * pitch < 12000; n++) {
    const centre = (n * pitch * SIZE) / RATE
    const width = Math.max(1.5, centre * (2 ** (spread / 1200) - 1) * n ** -0.15)
    const strength = partials(n, n * pitch) / Math.sqrt(width)
    if (strength < 1e-5) continue
    const still = roll() * TURN
    add(real, Math.round(centre), core * strength * Math.sqrt(width) * Math.cos(still))
    add(imaginary, Math.round(centre), core * strength * Math.sqrt(width) * Math.sin(still))
    for (let bin = Math.max(1, Math.floor(centre - 3 * width)); bin < centre + 3 * width; bin++) {
      const size = strength * Math.exp(-(((bin - centre) / width) ** 2))
      const turn = roll() * TURN
      add(real, bin, size * Math.cos(turn))
      add(imaginary, bin, size * Math.sin(turn))
    }
  }
  transform(real, imaginary)
  const out = Float32Array.from(real)
  const loudness = Math.sqrt(out.reduce((sum, value) => sum + value * value, 0) / SIZE)
  return out.map((value) => value * (0.25 / loudness))
}

/** The fast Fourier transform, in place. */
function transform(real: Float64Array, imaginary: Float64Array): void {
  const size = real.length
  const at = (list: Float64Array, i: number) => list[i] ?? 0
  for (let i = 1, j = 0; i < size; i++) {
    let bit = size >> 1
    for (; j & bit; bit >>= 1) j ^= bit
    j ^= bit
    if (i >= j) continue
    for (const list of [real, imaginary]) {
      const kept = at(list, i)
      list[i] = at(list, j)
      list[j] = kept
    }
  }
  for (let length = 2; length <= size; length <<= 1) {
    const half = length >> 1
    for (let k = 0; k < half; k++) {
      const c = Math.cos((TURN * k) / length)
      const s = Math.sin((TURN * k) / length)
      for (let i = k; i < size; i += length) {
        const j = i + half
        const a = at(real, j) * c - at(imaginary, j) * s
        const b = at(real, j) * s + at(imaginary, j) * c
        real[j] = at(real, i) - a
        imaginary[j] = at(imaginary, i) - b
        add(real, i, a)
        add(imaginary, i, b)
      }
    }
  }
}
