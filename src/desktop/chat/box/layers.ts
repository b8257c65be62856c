// What lies over the chat's lines closes first: by the Escape key, and by the phone's back key.
import { useEffect, useEffectEvent } from 'react'

const layers: (() => void)[] = []

/** While the component stands, `close` is what those keys call before they close anything below. */
export function useLayer(close: () => void): void {
  const onClose = useEffectEvent(close)
  useEffect(() => {
    const layer = () => onClose()
    layers.push(layer)
    return () => void layers.splice(layers.indexOf(layer), 1)
  }, [])
}

/** False when nothing lies there. */
export function closeTopLayer(): boolean {
  const close = layers.at(-1)
  close?.()
  return close !== undefined
}
