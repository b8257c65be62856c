// Steps of long tasks, for every screen that shows them.
import type { Progress } from '#common/types/facade.ts'
import type { MoveProgress } from '#common/types/payments.ts'

type Listener = (progress: Progress) => void

const listeners = new Set<{ hear: Listener }>()

export function onProgress(hear: Listener): () => void {
  const listener = { hear }
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function tellProgress(progress: Progress): void {
  for (const { hear } of listeners)
    try {
      hear(progress)
    } catch (error) {
      // The other listeners must still hear of the step.
      console.error('[quenrix] while telling a step:', error)
    }
}

/** Tells how many pieces have been moved, listed or bought so far. */
export const tellBulk = (progress: MoveProgress): void => tellProgress({ phase: 'bulk', ...progress })
