import { later } from './clock.ts'

/** As `later`; a page that is hidden by then does it once somebody sees it again. */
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
