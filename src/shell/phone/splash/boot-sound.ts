import { later, within } from '#common/clock.ts'
import { readStored } from '#common/storage/storage.ts'

/** How a setting of a sound changes over time. Maps seconds since the start of the sound to the value at that time. */
type Curve = Readonly<Record<number, number>>

/**
 * The start-up sound: a thump, a sweep and two chimes. Silent when the user turned it off or the phone refuses sound.
 */
export function playBootSound(): void {
  if (readStored('boot.sound') === 'off') return
  play().catch(() => {})
}

async function play(): Promise<void> {
  const audio = new AudioContext()
  // If the user has not touched the page yet, `resume` may never answer.
  await within(300, audio.resume(), null)
  if (audio.state !== 'running') return audio.close()

  const start = audio.currentTime
  const master = new GainNode(audio, { gain: 0.16 })
  master.connect(audio.destination)

  const hear = (sound: AudioNode, loudness: Curve) => {
    const volume = new GainNode(audio, { gain: 0 })
    follow(volume.gain, loudness, start)
    sound.connect(volume).connect(master)
  }
  const tone = (type: OscillatorType, frequency: number, from: number, until: number) => {
    const oscillator = new OscillatorNode(audio, { type, frequency })
    oscillator.start(start + from)
    oscillator.stop(start + until)
    return oscillator
  }

  const thump = tone('sine', 96, 0, 1.35)
  follow(thump.frequency, { 0: 96, 1.1: 34 }, start)
  hear(thump, { 0: 0.0001, 0.04: 1, 1.3: 0.0001 })

  const sweep = new BiquadFilterNode(audio, { type: 'bandpass', Q: 6 })
  follow(sweep.frequency, { 0: 300, 0.6: 5200 }, start)
  const noise = new AudioBufferSourceNode(audio, { buffer: fadingNoise(audio, 0.7) })
  noise.connect(sweep)
  noise.start(start)
  hear(sweep, { 0: 0.0001, 0.05: 0.35, 0.7: 0.0001 })

  hear(tone('triangle', 220, 0.35, 1.6), { 0.35: 0.0001, 0.38: 0.18, 1.55: 0.0001 })
  hear(tone('triangle', 329.6, 0.42, 1.67), { 0.42: 0.0001, 0.45: 0.18, 1.62: 0.0001 })

  later(2200, () => void audio.close())
}

/** Lets a setting of a sound follow a curve, starting at the time `start`. */
function follow(setting: AudioParam, curve: Curve, start: number): void {
  const [first, ...rest] = Object.entries(curve)
  if (first) setting.setValueAtTime(first[1], start + Number(first[0]))
  for (const [seconds, value] of rest) setting.exponentialRampToValueAtTime(value, start + Number(seconds))
}

function fadingNoise(audio: AudioContext, seconds: number): AudioBuffer {
  const buffer = audio.createBuffer(1, Math.ceil(seconds * audio.sampleRate), audio.sampleRate)
  const samples = buffer.getChannelData(0)
  for (let i = 0; i < samples.length; i++) samples[i] = (Math.random() * 2 - 1) * (1 - i / samples.length)
  return buffer
}
