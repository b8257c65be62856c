// Steps of long tasks, for every screen that shows them.
import { newListeners } from '#common/listeners.ts'
import type { Progress } from '#common/types/facade.ts'
import type { MoveProgress } from '#common/types/payments.ts'

export const { subscribe: onProgress, tell: tellProgress } = newListeners<Progress>()

/** Tells how many pieces have been moved, listed or bought so far. */
export const tellBulk = (progress: MoveProgress): void => tellProgress({ phase: 'bulk', ...progress })
