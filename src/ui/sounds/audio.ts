// The page's one sound output, for interface and games. It is silent until the user's first press, and sleeps while
// nothing sounds: an open output keeps a phone awake.
import { later, now } from '#common/clock.ts'

/** How long the output stays awake after its last sound: waking it takes a moment, and a game's next footstep would come late. */
const LINGER_SECONDS = 5

let output: AudioContext | null = null
let quietAt = 0
let cancelRest = () => {}

/** Whether the user has pressed anything on this page yet. A phone's web view would let a page make sounds even before. */
export const hasPressed = (): boolean => globalThis.navigator?.userActivation?.hasBeenActive !== false

/** The output, kept awake for a sound of `seconds`; null before the first press, or if the browser has none. */
export function openAudio(seconds = 0): AudioContext | null {
  if (!hasPressed()) return null
  try {
    output ??= new AudioContext()
  } catch {
    return null
  }
  // Wake the output even if it seems to run: it may just be falling asleep.
  output.resume().catch(() => {})
  restAfter(output, seconds)
  return output
}

function restAfter(audio: AudioContext, seconds: number): void {
  quietAt = Math.max(quietAt, now() + (seconds + LINGER_SECONDS) * 1000)
  cancelRest()
  cancelRest = later(quietAt - now(), () => void audio.suspend().catch(() => {}))
}
