import { later } from './clock.ts'

/** Like `later`, but if the page is hidden by then, the task waits until somebody sees the page again. */
export function laterInSight(ms: number, task: () => void): () => void {
  const stopWaiting = later(ms, () => {
    if (!globalThis.document?.hidden) return task()
    document.addEventListener('visibilitychange', inSight)
  })
  const inSight = () => {
    if (document.hidden) return
    stop()
    task()
  }
  const stop = () => {
    stopWaiting()
    globalThis.document?.removeEventListener('visibilitychange', inSight)
  }
  return stop
}
