// The chime for a new notice: two rising notes.
import { openAudio } from './audio.ts'
import { lengthOf, playTones, type Tone } from './tone.ts'

/** A clear note and, more quietly, the same note an octave higher. */
const note = (hertz: number, at: number, seconds: number): Tone[] => [
  { hertz, at, seconds, wave: 'sine', peak: 0.11 },
  { hertz: hertz * 2, at, seconds, wave: 'triangle', peak: 0.11 * 0.18 },
]

const CHIME: readonly Tone[] = [...note(784, 0, 0.18), ...note(1175, 0.11, 0.32)]

export function playNoticeChime(): void {
  const audio = openAudio(lengthOf(CHIME))
  if (audio) playTones(audio, CHIME, audio.currentTime + 0.01)
}
