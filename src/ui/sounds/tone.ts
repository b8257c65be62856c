// One tone of an interface sound. It quickly gets loud, then fades away.

/** Seconds until a tone is at its loudest. */
const SWELL = 0.012
/** What counts as silence: an exponential fade never reaches 0. */
const SILENCE = 0.0001

export interface Tone {
  hertz: number
  /** Seconds after the sound begins. */
  at: number
  seconds: number
  wave: OscillatorType
  /** The gain when the tone is at its loudest. */
  peak: number
  /** The pitch to glide to, in hertz. */
  to?: number
}

/** Plays the tones, from the time `start` of the sound output's clock. */
export function playTones(audio: BaseAudioContext, tones: readonly Tone[], start = audio.currentTime): void {
  for (const { hertz, at, seconds, wave, peak, to } of tones) {
    const from = start + at
    const end = from + seconds
    const oscillator = new OscillatorNode(audio, { type: wave, frequency: hertz })
    oscillator.frequency.setValueAtTime(hertz, from)
    if (to) oscillator.frequency.exponentialRampToValueAtTime(to, end)

    const volume = new GainNode(audio, { gain: SILENCE })
    volume.gain.setValueAtTime(SILENCE, from)
    volume.gain.linearRampToValueAtTime(peak, from + SWELL)
    volume.gain.exponentialRampToValueAtTime(SILENCE, end)

    oscillator.connect(volume).connect(audio.destination)
    oscillator.start(from)
    oscillator.stop(end + 0.05)
  }
}

/** When the last of the tones has died away, in seconds. */
export const lengthOf = (tones: readonly Tone[]): number => Math.max(0, ...tones.map(({ at, seconds }) => at + seconds))
