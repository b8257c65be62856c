// Measures how loud a sound is to an ear, and makes it as loud as it should be without clipping.
import { gainOf, type Pair, RATE, type Sound } from './synth.ts'

/** A filter's weights of the samples that go in and of those that came out. */
type Weights = readonly [into: readonly [number, number, number], out: readonly [number, number]]

// How an ear weighs a sound: a head lifts the highs, and lows count less. For 48 kHz (ITU-R BS.1770).
const HEAD: Weights = [
  [1.53512485958697, -2.69169618940638, 1.19839281085285],
  [-1.69065929318241, 0.73248077421585],
]
const LOWS: Weights = [
  [1, -2, 1],
  [-1.99004745483398, 0.99007225036621],
]

function weigh(input: Sound, [[b0, b1, b2], [a1, a2]]: Weights): Sound {
  let x1 = 0
  let x2 = 0
  let y1 = 0
  let y2 = 0
  return input.map((x) => {
    const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2
    x2 = x1
    x1 = x
    y2 = y1
    y1 = y
    return y
  })
}

const mean = (list: readonly number[]) => list.reduce((sum, value) => sum + value, 0) / (list.length || 1)
const toLufs = (power: number) => 10 * Math.log10(power + 1e-12) - 0.691

/** Loudness of a stereo sound in LUFS, gated as broadcasters do, and its loudest 0.4 seconds. */
export function loudness(sides: Pair): { whole: number; loudest: number } {
  const heard = sides.map((side) => weigh(weigh(side, HEAD), LOWS))
  const length = sides[0].length
  const block = Math.min(Math.round(0.4 * RATE), length)
  const powers: number[] = []
  for (let start = 0; start + block <= length; start += block >> 2) {
    let sum = 0
    for (const side of heard) for (let i = start; i < start + block; i++) sum += (side[i] ?? 0) ** 2
    powers.push(sum / block)
  }
  const audible = powers.filter((power) => toLufs(power) > -70)
  const gate = toLufs(mean(audible)) - 10
  return {
    whole: toLufs(mean(audible.filter((power) => toLufs(power) > gate))),
    loudest: toLufs(Math.max(...powers)),
  }
}

/** Makes the same change to both sides. */
export const both = ([left, right]: Pair, change: (side: Sound, other: Sound) => Sound): Pair => [
  change(left, right),
  change(right, left),
]

export const louder = (sides: Pair, decibels: number): Pair => {
  const gain = gainOf(decibels)
  return both(sides, (side) => side.map((value) => value * gain))
}

/** Holds back the peaks above `ceiling`: the gain goes down 4 ms ahead of a peak and comes back in 120 ms. */
export function limit(sides: Pair, ceiling: number): Pair {
  const [left, right] = sides
  const length = left.length
  const ahead = Math.round(0.004 * RATE)
  const need = left.map((value, i) => Math.min(1, ceiling / Math.max(Math.abs(value), Math.abs(right[i] ?? 0), 1e-9)))
  const back = 1 - Math.exp(-1 / (0.12 * RATE))
  const fast = 1 - Math.exp(-5 / ahead)
  const gains = new Float32Array(length)
  let gain = 1
  let held = 0
  let least = 1
  // Goes round twice, so that the beginning of a loop takes its end into account.
  for (let i = 0; i < 2 * length; i++) {
    const coming = need[(i + ahead) % length] ?? 1
    if (coming <= least || held-- <= 0) {
      least = coming
      held = ahead
    }
    gain += (least < gain ? fast : back) * (least - gain)
    gains[i % length] = Math.min(gain, need[i % length] ?? 1)
  }
  return both(sides, (side) => side.map((value, i) => value * (gains[i] ?? 1)))
}
