// The room around a sound: eight delays that feed each other.
import { type Pair, RATE, type Sound, TURN } from './synth.ts'

export interface Room {
  /** How long the echo takes to fall to a thousandth. */
  seconds: number
  size: number
  /** Hertz above which the walls swallow sound. */
  damping: number
}

const DELAYS = [1423, 1759, 2111, 2417, 2801, 3109, 3469, 3851]
const SMEARS = [
  [113, 197, 331, 557],
  [131, 179, 359, 523],
]

/** One of the eight delays. Its length sways a little, so that no tone rings out of it. */
class Delay {
  private readonly line: Sound
  private dull = 0
  private readonly keep: number

  constructor(
    private readonly length: number,
    private readonly k: number,
    seconds: number,
    private readonly duller: number,
  ) {
    this.line = new Float32Array(length + 64)
    this.keep = 10 ** ((-3 * length) / (seconds * RATE))
  }

  read(step: number): number {
    const { line } = this
    const sway = 24 + 20 * Math.sin((step * (0.5 + this.k * 0.11) * TURN) / RATE)
    const back = step + line.length * 4 - this.length - sway
    const whole = Math.floor(back)
    const part = back - whole
    const heard = (line[whole % line.length] ?? 0) * (1 - part) + (line[(whole + 1) % line.length] ?? 0) * part
    this.dull += this.duller * (heard - this.dull)
    return this.dull * this.keep
  }

  write(step: number, value: number): void {
    this.line[step % this.line.length] = value
  }
}

/** Spreads one click over many, since a wall is not smooth. */
function scatterer(lengths: readonly number[], size: number): (value: number, step: number) => number {
  const lines = lengths.map((length) => new Float32Array(Math.round(length * size)))
  return (value, step) => {
    let out = value
    for (const line of lines) {
      const old = line[step % line.length] ?? 0
      const fed = out + 0.65 * old
      line[step % line.length] = fed
      out = old - 0.65 * fed
    }
    return out
  }
}

/**
 * The room's echo for both sides, without the sound itself. With `loops`, the echoes of the end ring on in the
 * beginning; otherwise they ring out after the end.
 */
export function roomOf([left, right]: Pair, { seconds, size, damping }: Room, loops = false): Pair {
  const duller = 1 - Math.exp((-TURN * damping) / RATE)
  const delays = DELAYS.map((length, k) => new Delay(Math.round(length * size), k, seconds, duller))
  const [scatterLeft, scatterRight] = SMEARS.map((lengths) => scatterer(lengths, size)) as [
    ReturnType<typeof scatterer>,
    ReturnType<typeof scatterer>,
  ]
  const ring = Math.round(seconds * RATE)
  const length = left.length + (loops ? 0 : ring)
  const out: Pair = [new Float32Array(length), new Float32Array(length)]
  const taps = new Float64Array(8)
  for (let i = loops ? -ring : 0; i < length; i++) {
    const from = i < 0 ? i + left.length : i
    const step = i + ring
    const a = scatterLeft(left[from] ?? 0, step)
    const b = scatterRight(right[from] ?? 0, step)
    let sum = 0
    delays.forEach((delay, k) => {
      const tap = delay.read(step)
      taps[k] = tap
      sum += tap
    })
    delays.forEach((delay, k) => {
      delay.write(step, (taps[k] ?? 0) - sum / 4 + (k % 2 ? b : a))
    })
    if (i < 0) continue
    const [t0 = 0, t1 = 0, t2 = 0, t3 = 0, t4 = 0, t5 = 0, t6 = 0, t7 = 0] = taps
    out[0][i] = (t0 - t2 + t4 - t6) * 0.5
    out[1][i] = (t1 - t3 + t5 - t7) * 0.5
  }
  return out
}
