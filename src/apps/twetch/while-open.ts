// Shows what the wallet can do about a page of Twetch's site, when that page asks for it.
import type { HasApp } from '#apps/app.ts'
import { listen } from '#common/events.ts'

export default function startWork(hasApp: HasApp): () => void {
  let close = () => {}
  let wanted: string | null = null
  const stop = listen('quenrix:twetch-layer', async (url) => {
    wanted = url
    const { showLayer } = await import('./layer/show-layer.tsx')
    // Stop if the wallet was locked in the meantime, or if another page has asked since.
    if (wanted !== url) return
    close()
    close = showLayer(url, hasApp('halls'))
  })
  return () => {
    wanted = null
    stop()
    close()
  }
}
