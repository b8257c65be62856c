// Finds frames in sound. This runs for every sample from a microphone, so it creates no objects until a frame ends.
import { FRAME_EXTRA, isWhole, LONGEST_FRAME } from './frame.ts'
import { BAUD, MARK_HZ, SPACE_HZ } from './speak.ts'

/** Turns the samples of one stream into frames. The samples can come in blocks of any length. */
export function listenFor(sampleRate: number, onFrame: (frame: Uint8Array) => void): (samples: Float32Array) => void {
  const perBit = sampleRate / BAUD
  const span = Math.max(8, Math.round(perBit))
  const takeBit = deframer(onFrame)
  // The newest samples (one bit's worth), and the waves of both tones at the same moments. The sums below say how well
  // the samples match each tone.
  const [heard, cosMark, sinMark, cosSpace, sinSpace] = Array.from({ length: 5 }, () => new Float32Array(span)) as [
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
  ]
  let markCos = 0
  let markSin = 0
  let spaceCos = 0
  let spaceSin = 0
  let place = 0
  let filled = 0
  let clock = 0
  let last = 0
  let phase = 0
  let toneBefore = 0

  const take = (sample: number) => {
    const old = heard[place] as number
    markCos -= old * (cosMark[place] as number)
    markSin -= old * (sinMark[place] as number)
    spaceCos -= old * (cosSpace[place] as number)
    spaceSin -= old * (sinSpace[place] as number)
    const turn = (2 * Math.PI * clock) / sampleRate
    heard[place] = sample
    cosMark[place] = Math.cos(MARK_HZ * turn)
    sinMark[place] = Math.sin(MARK_HZ * turn)
    cosSpace[place] = Math.cos(SPACE_HZ * turn)
    sinSpace[place] = Math.sin(SPACE_HZ * turn)
    // Use the stored values, which are rounded, so that exactly what is added now is subtracted later.
    const kept = heard[place] as number
    markCos += kept * (cosMark[place] as number)
    markSin += kept * (sinMark[place] as number)
    spaceCos += kept * (cosSpace[place] as number)
    spaceSin += kept * (sinSpace[place] as number)
    place = (place + 1) % span
    // Start the clock again every ten seconds, when both tones are at the beginning of a wave.
    clock = (clock + 1) % (10 * sampleRate)
    if (filled < span) filled++
    if (filled < span) return

    const tone = markCos ** 2 + markSin ** 2 >= spaceCos ** 2 + spaceSin ** 2 ? 1 : -1
    // The tone only changes between two bits. Use that to move `phase`, so that each bit is read in its middle.
    if (tone !== last) phase += (perBit / 2 - phase) * 0.35
    last = tone
    phase++
    if (phase < perBit) return
    phase -= perBit
    takeBit(tone === toneBefore ? 1 : 0)
    toneBefore = tone
  }

  return (samples) => {
    for (const sample of samples) take(sample)
  }
}

const FLAG = 0x7e
/** How many bits of a flag have been collected by the time the flag is recognised. */
const FLAG_BEGUN = 7
const MOST_BITS = (LONGEST_FRAME + 7) * 8

function deframer(onFrame: (frame: Uint8Array) => void): (bit: number) => void {
  const bytes = new Uint8Array(MOST_BITS / 8)
  let recent = 0
  let ones = 0
  let count = 0
  let isInside = false

  const collect = (bit: number) => {
    const at = count >> 3
    const low = count & 7
    bytes[at] = low === 0 ? bit : (bytes[at] as number) | (bit << low)
    count++
    if (count >= MOST_BITS) isInside = false
  }

  const close = () => {
    const bits = count - FLAG_BEGUN
    const length = bits / 8
    if (!isInside || bits % 8 !== 0 || length < FRAME_EXTRA || length > LONGEST_FRAME) return
    const frame = bytes.slice(0, length)
    if (isWhole(frame)) onFrame(frame)
  }

  return (bit) => {
    recent = (recent >> 1) | (bit << 7)
    if (recent === FLAG) {
      close()
      isInside = true
      count = ones = 0
      return
    }
    if (!isInside) return
    if (bit === 1) {
      ones++
      // Seven ones are neither part of a byte nor a flag, so this was noise.
      if (ones > 6) isInside = false
      else collect(1)
      return
    }
    const isPutIn = ones === 5
    ones = 0
    if (!isPutIn) collect(0)
  }
}
