import { later } from '#common/clock.ts'

/** As `later`; a page that is hidden by then does it once somebody sees it again. */
export function laterInSight(ms: number, task: () => void): () => void {
  const stopWaiting = later(ms, () => {
    if (!document.hidden) return task()
    document.addEventListener('visibilitychange', inSight)
  })
  const inSight = () => {
    if (document.hidden) return
    stop()
    task()
  }
  const stop = () => {
    stopWaiting()
    document.removeEventListener('visibilitychange', inSight)
  }
  return stop
}
