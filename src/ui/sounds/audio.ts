// The sound output that the desktop, notices and games share. It makes no sound before the user's first press. It also
// sleeps while nothing sounds, because an open output keeps a phone awake.
import { later, now } from '#common/clock.ts'

/**
 * How long to keep the output awake after its last sound. Waking up takes a moment, so a game's next footstep would
 * come late.
 */
const LINGER_SECONDS = 5

let output: AudioContext | null = null
let quietAt = 0
let cancelRest = () => {}

/**
 * Whether the user has pressed anything on this page yet; also true if the browser can't tell. `openAudio` checks this.
 * Check it yourself before you play a sound in another way, because the web view of a phone would play the sound even
 * before the first press.
 */
export const hasPressed = (): boolean => globalThis.navigator?.userActivation?.hasBeenActive !== false

/**
 * Returns the sound output, and keeps it awake for `seconds` and a little longer. Returns null before the user's first
 * press, or if the browser has no sound output.
 */
export function openAudio(seconds = 0): AudioContext | null {
  if (!hasPressed()) return null
  try {
    output ??= new AudioContext()
  } catch {
    return null
  }
  // Wake the output even if it seems to run: it may be falling asleep.
  output.resume().catch(() => {})
  restAfter(output, seconds)
  return output
}

function restAfter(audio: AudioContext, seconds: number): void {
  quietAt = Math.max(quietAt, now() + (seconds + LINGER_SECONDS) * 1000)
  cancelRest()
  cancelRest = later(quietAt - now(), () => void audio.suspend().catch(() => {}))
}
