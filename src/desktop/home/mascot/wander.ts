// How the mascot spends its time: it walks somewhere, looks around, rests, and walks on.
import { pause } from '#common/clock.ts'

export type Doing = 'stands' | 'walks' | 'peeks'

/** Pixels a second. */
export const SPEED = 150
const FROM = 200
const BEGIN_MS = 400
const HIDDEN_MS = 3_000
const ARRIVED_MS = 60
const LOOK_MS = 1_500
const PEEKS = 0.35

/** The part of the taskbar on which the mascot may walk, in pixels from the left. */
const rangeOf = (width: number): readonly [from: number, to: number] => [FROM, Math.max(260, width - 300)]

export function inRange(x: number, width: number): number {
  const [from, to] = rangeOf(width)
  return Math.max(from, Math.min(x, to))
}

export function somewhere(width: number): number {
  const [from, to] = rangeOf(width)
  return Math.round(from + Math.random() * (to - from))
}

/**
 * Keeps the mascot busy until the returned function is called. `walk` begins a walk, and returns how many seconds it
 * takes.
 */
export function wander(walk: () => number, show: (doing: Doing) => void): () => void {
  const run = new AbortController()
  const wait = (ms: number) => pause(ms, run.signal)
  const live = async () => {
    await wait(BEGIN_MS)
    for (;;) {
      if (document.hidden) {
        await wait(HIDDEN_MS)
        continue
      }
      show('walks')
      await wait(1_000 * walk() + ARRIVED_MS)
      const peeks = Math.random() < PEEKS
      show(peeks ? 'peeks' : 'stands')
      await wait(peeks ? LOOK_MS : LOOK_MS + Math.random() * 300)
      show('stands')
      await wait(300 + Math.random() * 2_400)
    }
  }
  // The loop only ends when it is cancelled, which throws.
  live().catch(() => {})
  return () => run.abort()
}
