// The sounds of the desktop: a window opens or closes, the coin spins, the vyk is tapped.
import { openAudio } from './audio.ts'
import { lengthOf, playTones, type Tone } from './tone.ts'

type UiSound = 'open' | 'close' | 'coin' | 'vyk'

/** In the order in which the settings list them. */
export const UI_SOUNDS: readonly { id: UiSound; name: string }[] = [
  { id: 'open', name: 'A window opens' },
  { id: 'close', name: 'A window closes' },
  { id: 'coin', name: 'The coin spins' },
  { id: 'vyk', name: 'The vyk' },
]

const UI_TONES: Readonly<Record<UiSound, readonly Tone[]>> = {
  open: [
    { hertz: 392, at: 0, seconds: 0.1, wave: 'triangle', peak: 0.11 },
    { hertz: 587.3, at: 0.075, seconds: 0.16, wave: 'triangle', peak: 0.11 },
  ],
  close: [
    { hertz: 523.3, at: 0, seconds: 0.09, wave: 'triangle', peak: 0.1 },
    { hertz: 349.2, at: 0.07, seconds: 0.16, wave: 'triangle', peak: 0.1 },
  ],
  coin: [
    { hertz: 1318.5, at: 0, seconds: 0.5, wave: 'sine', peak: 0.1 },
    { hertz: 1975.5, at: 0.09, seconds: 0.75, wave: 'sine', peak: 0.085 },
  ],
  vyk: [{ hertz: 520, at: 0, seconds: 0.13, wave: 'square', peak: 0.035, to: 940 }],
}

let on = false

/** Turns the sounds on or off. They are off until the user's settings have been read. */
export function setUiSoundsOn(sounds: boolean): void {
  on = sounds
}

/**
 * Plays the sound if the user wants sounds, or if `force` is set. Returns whether it was played: before the user's
 * first press, it is not.
 */
export function playUiSound(name: UiSound, force = false): boolean {
  if (!on && !force) return false
  const tones = UI_TONES[name]
  const audio = openAudio(lengthOf(tones))
  if (!audio) return false
  playTones(audio, tones)
  return true
}
