import { useLayoutEffect, useState } from 'react'
import { storedList } from '#common/storage/stored-list.ts'

/** The addresses of the pages that run right now, and of those in `stoppedTheApp`. */
const running = storedList('quenrix.pages-running.v1', (entry) => typeof entry === 'string')
/** Pages that were still running when the app closed or crashed. One of them may have frozen it. */
const stoppedTheApp = new Set(running.all())

const noteEnd = (url: string) => {
  running.drop((other) => other === url)
  stoppedTheApp.delete(url)
}
const noteRun = (url: string) => {
  if (!running.all().includes(url)) running.add(url)
}

/**
 * Runs a stranger's page only when the user asks for it. Frames on a phone have no thread of their own, so a script
 * that never ends freezes the whole app. If such a page started by itself, the app would freeze each time the piece is
 * opened.
 */
export function usePageRun(url: string): { runs: boolean; stoppedTheApp: boolean; run: () => void } {
  const [asked, setAsked] = useState<string | null>(null)
  const runs = asked === url
  // Use a layout effect, so that the page is noted before its first script runs.
  useLayoutEffect(() => {
    if (!runs) return
    // A user who leaves the app may close it for good. That is not the page's fault, so a hidden page does not count as
    // running.
    const note = () => (document.hidden ? noteEnd(url) : noteRun(url))
    note()
    document.addEventListener('visibilitychange', note)
    return () => {
      document.removeEventListener('visibilitychange', note)
      noteEnd(url)
    }
  }, [url, runs])
  return { runs, stoppedTheApp: stoppedTheApp.has(url), run: () => setAsked(url) }
}
