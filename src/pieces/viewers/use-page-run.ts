import { useLayoutEffect, useState } from 'react'
import { storedList } from '#common/storage/stored-list.ts'

/** The pages that run right now, by address. */
const running = storedList('quenrix.pages-running.v1', (entry) => typeof entry === 'string')
/** The app never saw their end: it stood still, or was closed by force. */
const stoppedTheApp = new Set(running.all())

const noteEnd = (url: string) => {
  running.drop((other) => other === url)
  stoppedTheApp.delete(url)
}
const noteRun = (url: string) => {
  if (!running.all().includes(url)) running.add(url)
}

/**
 * Runs a stranger's page when its user asks for it, and never by itself: a phone gives frames no thread of their own, so a
 * page that never ends stops the whole app, and opening its piece again would stop it again.
 */
export function usePageRun(url: string): { runs: boolean; stoppedTheApp: boolean; run: () => void } {
  const [asked, setAsked] = useState<string | null>(null)
  const runs = asked === url
  // Before the frame's first script.
  useLayoutEffect(() => {
    if (!runs) return
    // Whoever leaves the app may close it for good, and the page is not to blame.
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
