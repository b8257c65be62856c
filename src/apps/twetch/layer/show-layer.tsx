import { createRoot } from 'react-dom/client'
import { announce } from '#common/events.ts'
import { TwetchLayer } from './twetch-layer.tsx'

/** Puts the layer over everything; call the returned function to remove it. */
export function showLayer(url: string, halls: boolean): () => void {
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  const close = () => {
    root.unmount()
    place.remove()
  }
  root.render(<TwetchLayer url={url} halls={halls} onClose={close} onBack={() => announce('quenrix:open', url)} />)
  return close
}
