// Turns a frame into sound: the tones of packet radio, at 1200 bits a second.

export const MARK_HZ = 1200
export const SPACE_HZ = 2200
export const BAUD = 1200

const FLAG = [0, 1, 1, 1, 1, 1, 1, 0]
const LEAD = 48
const TAIL = 6
const LOUD = 0.6
const RAMP_SECONDS = 0.01
const GAP_SECONDS = 0.25

/**
 * Turns a frame into bits: flags, then the bytes with the lowest bit first, then flags again. After five ones, a zero
 * is added, so that no byte looks like a flag.
 */
export function frameBits(frame: Uint8Array, lead = LEAD, tail = TAIL): number[] {
  const bits: number[] = []
  const flags = (count: number) => {
    for (let i = 0; i < count; i++) bits.push(...FLAG)
  }
  flags(lead)
  let ones = 0
  for (const byte of frame)
    for (let i = 0; i < 8; i++) {
      const bit = (byte >> i) & 1
      bits.push(bit)
      ones = bit ? ones + 1 : 0
      if (ones < 5) continue
      bits.push(0)
      ones = 0
    }
  flags(tail)
  return bits
}

/** Returns the sound of a frame. More than one copy helps a listener who has missed a bit. */
export function speak(frame: Uint8Array, sampleRate: number, copies = 1): Float32Array<ArrayBuffer> {
  const bits = frameBits(frame)
  const perBit = sampleRate / BAUD
  const long = Math.ceil(bits.length * perBit)
  const gap = Math.round(GAP_SECONDS * sampleRate)
  const ramp = Math.round(RAMP_SECONDS * sampleRate)
  const samples = new Float32Array(copies * long + (copies - 1) * gap)
  let hz = MARK_HZ
  let phase = 0
  // A zero changes the tone, a one keeps it.
  for (const [i, bit] of bits.entries()) {
    if (bit === 0) hz = hz === MARK_HZ ? SPACE_HZ : MARK_HZ
    const end = Math.min(long, Math.round((i + 1) * perBit))
    for (let j = Math.round(i * perBit); j < end; j++) {
      samples[j] = LOUD * Math.min(1, j / ramp, (long - 1 - j) / ramp) * Math.sin(phase)
      phase = (phase + (2 * Math.PI * hz) / sampleRate) % (2 * Math.PI)
    }
  }
  for (let copy = 1; copy < copies; copy++) samples.copyWithin(copy * (long + gap), 0, long)
  return samples
}
