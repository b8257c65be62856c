// The page's one sound output, for interface and games. It is silent until the user's first press, and sleeps while
// nothing sounds: an open output keeps a phone awake.
import { later, now } from '#common/clock.ts'

/** Waking takes a moment that a footstep would come late by, so the output stays awake a little longer than its sounds. */
const LINGER_SECONDS = 5

let output: AudioContext | null = null
let quietAt = 0
let cancelRest = () => {}

/** Whether the user has pressed anything on this page yet. A phone's web view would let a page sound before. */
export const hasPressed = (): boolean => globalThis.navigator?.userActivation?.hasBeenActive !== false

/** The output, awake for a sound of so many seconds; null before the first press, and where there is none. */
export function openAudio(seconds = 0): AudioContext | null {
  if (!hasPressed()) return null
  try {
    output ??= new AudioContext()
  } catch {
    return null
  }
  // Asked for even while it runs: it may just be falling asleep.
  output.resume().catch(() => {})
  restAfter(output, seconds)
  return output
}

function restAfter(audio: AudioContext, seconds: number): void {
  quietAt = Math.max(quietAt, now() + (seconds + LINGER_SECONDS) * 1000)
  cancelRest()
  cancelRest = later(quietAt - now(), () => void audio.suspend().catch(() => {}))
}
