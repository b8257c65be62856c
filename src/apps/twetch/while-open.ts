// Shows the layer when a page of Twetch's site passes something on to the wallet, whatever else is open.
import type { HasApp } from '#apps/app.ts'
import { listen } from '#common/events.ts'

export default function startWork(hasApp: HasApp): () => void {
  let close = () => {}
  let wanted: string | null = null
  const stop = listen('quenrix:twetch-layer', async (url) => {
    wanted = url
    const { showLayer } = await import('./layer/show-layer.tsx')
    // The wallet was locked in the meantime, or another page has asked.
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
